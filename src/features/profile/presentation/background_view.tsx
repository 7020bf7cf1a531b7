import { useState } from 'react'
import { useSilentFilm } from '@/core/lifecycle/use_silent_film'
import { isLive, type ProfileBackground } from '@/features/people/domain/profile_background'
import { useWatch } from '@/platform/container/react'
import { prefersStillness } from '@/platform/screen/motion'
import { filmFileProvider } from '@/platform/video/film_file'
import { filmOf, pictureOf } from './background_pictures'
import styles from './background_view.module.css'

interface BackgroundViewProps {
  background: ProfileBackground
  /** Lets a live background move, unless the member has asked their phone for less motion. */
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

/** The film of a live background. From its first picture on, it lies over the still. */
function Film({ source }: { source: string }) {
  const address = useWatch(filmFileProvider(source))
  const video = useSilentFilm(address)
  const [isShown, setIsShown] = useState(false)
  return (
    address && (
      <video
        ref={video}
        src={address}
        muted
        playsInline
        disablePictureInPicture
        disableRemotePlayback
        data-shown={isShown || undefined}
        onPlaying={() => setIsShown(true)}
      />
    )
  )
}
