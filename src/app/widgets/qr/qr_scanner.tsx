import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { reporter } from '@/core/errors/reporter'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { cameraProvider } from '@/platform/capture/devices'
import { CaptureError } from '@/platform/capture/lent_device'
import { useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { readQrCodes } from '@/platform/qr_codes/read_qr_codes'
import styles from './qr.module.css'

interface QrScannerProps {
  /** The texts of all codes in sight, again and again while they are. */
  onDetect: (texts: string[]) => void
  /** In place of the camera's picture. */
  renderError: (error: CaptureError) => ReactNode
  /** False while the screen is busy with what it has read. */
  active: boolean
}

const backCamera = { facing: 'environment', width: 1280, height: 720 } as const

/** The back camera, looking for QR codes. It runs only while the member can see it. */
export function QrScanner({ onDetect, renderError, active }: QrScannerProps) {
  const isInFront = useWatch(appForegroundProvider)
  const { isCurrent } = useLife()
  const isWanted = active && isInFront && isCurrent
  const video = useRef<HTMLVideoElement>(null)
  const camera = useWatch(cameraProvider)
  const [picture, setPicture] = useState<MediaStreamTrack>()
  const [error, setError] = useState<CaptureError>()
  const detect = useEffectEvent(onDetect)
  const fail = useEffectEvent((failure: unknown) => {
    if (failure instanceof CaptureError) return setError(failure)
    reporter.reportError(failure, 'QR camera lifecycle failed')
    setError(new CaptureError('unavailable', failure))
  })

  useEffect(() => {
    if (!isWanted) return
    setError(undefined)
    return camera.ask(backCamera, { receive: setPicture, failed: failure => fail(failure) })
  }, [camera, isWanted])

  useEffect(() => {
    if (!picture) return
    const end = new AbortController()
    const { signal } = end
    video.current!.srcObject = new MediaStream([picture])
    readQrCodes(video.current!, texts => detect(texts), signal).catch(failure => {
      if (!signal.aborted) fail(failure)
    })
    return () => end.abort()
  }, [picture])

  return (
    <div className={styles.scanner}>
      <video ref={video} autoPlay muted playsInline />
      {error && <div className={styles.error}>{renderError(error)}</div>}
    </div>
  )
}
