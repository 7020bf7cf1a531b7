import { useEffect, useRef, useState } from 'react'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { useWatch } from '@/platform/container/react'
import { prefersStillness } from '@/platform/motion'
import { useLife } from '@/platform/navigation/use_page'
import { filmFileProvider } from '@/platform/video/film_file'
import { isLive, type ProfileBackground } from '../domain/profile_background'
import { filmOf, pictureOf } from './background_pictures'
import styles from './background_view.module.css'

interface BackgroundViewProps {
  background: ProfileBackground
  /** A live one does, unless the member has asked their phone for less of it. */
  moves?: boolean
}

/** Fills what it stands in with a profile's background. */
export function BackgroundView({ background, moves = false }: BackgroundViewProps) {
  const picture = pictureOf(background)
  const film = moves && isLive(background) && !prefersStillness() ? filmOf(background) : undefined
  return (
    <div className={styles.view} data-background={background} aria-hidden="true">
      {picture && <Still key={picture} address={picture} />}
      {film && <Film key={film} source={film} />}
    </div>
  )
}

function Still({ address }: { address: string }) {
  const [isShown, setIsShown] = useState(false)
  return (
    <img
      src={address}
      alt=""
      loading="lazy"
      decoding="async"
      data-shown={isShown || undefined}
      onLoad={() => setIsShown(true)}
    />
  )
}

/** Lies over the still from its first picture on: some phones let nothing start by itself while they save power. */
function Film({ source }: { source: string }) {
  const { value: address } = useWatch(filmFileProvider(source))
  const isInFront = useWatch(appForegroundProvider)
  const { isPainted } = useLife()
  const plays = isInFront && isPainted
  const [isShown, setIsShown] = useState(false)
  const video = useRef<HTMLVideoElement>(null)
  useEffect(() => {
    if (!address) return
    if (plays) video.current!.play().catch(() => {})
    else video.current!.pause()
  }, [address, plays])
  return (
    address && (
      <video
        ref={video}
        src={address}
        muted
        loop
        playsInline
        disablePictureInPicture
        disableRemotePlayback
        data-shown={isShown || undefined}
        onPlaying={() => setIsShown(true)}
      />
    )
  )
}
