import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { reporter } from '@/core/errors/reporter'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { CameraError, closeCamera, openBackCamera } from '@/platform/camera'
import { useWatch } from '@/platform/container/react'
import { DeviceSwitch } from '@/platform/device_switch'
import { useLife } from '@/platform/navigation/use_page'
import { readQrCodes } from '@/platform/qr_codes/read_qr_codes'
import styles from './qr.module.css'

interface QrScannerProps {
  /** The texts of all codes in sight, again and again while they are. */
  onDetect: (texts: string[]) => void
  /** In place of the camera's picture. */
  renderError: (error: CameraError) => ReactNode
  /** False while the screen is busy with what it has read. */
  active: boolean
}

/** The back camera, looking for QR codes. It runs only while the member can see it. */
export function QrScanner({ onDetect, renderError, active }: QrScannerProps) {
  const isInFront = useWatch(appForegroundProvider)
  const { isCurrent } = useLife()
  const isWanted = active && isInFront && isCurrent
  const video = useRef<HTMLVideoElement>(null)
  const [stream, setStream] = useState<MediaStream>()
  const [error, setError] = useState<CameraError>()
  const detect = useEffectEvent(onDetect)
  const fail = useEffectEvent((failure: unknown) => {
    if (failure instanceof CameraError) return setError(failure)
    reporter.reportError(failure, 'QR camera lifecycle failed')
    setError(new CameraError('unavailable', failure))
  })

  const camera = useRef<DeviceSwitch<MediaStream>>(undefined)
  useEffect(() => {
    if (!isWanted) return
    camera.current ??= new DeviceSwitch({
      start: openBackCamera,
      stop: closeCamera,
      settled: setStream,
      failed: failure => fail(failure),
    })
    setError(undefined)
    camera.current.want(true)
    return () => camera.current!.want(false)
  }, [isWanted])

  useEffect(() => {
    if (!stream) return
    const end = new AbortController()
    const { signal } = end
    video.current!.srcObject = stream
    const [track] = stream.getVideoTracks()
    track!.addEventListener('ended', () => fail(new CameraError('unavailable')), { signal })
    readQrCodes(video.current!, texts => detect(texts), signal).catch(failure => {
      if (!signal.aborted) fail(failure)
    })
    return () => end.abort()
  }, [stream])

  return (
    <div className={styles.scanner}>
      <video ref={video} autoPlay muted playsInline />
      {error && <div className={styles.error}>{renderError(error)}</div>}
    </div>
  )
}
