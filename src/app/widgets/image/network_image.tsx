import { type ComponentProps, useEffect, useEffectEvent, useState } from 'react'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { useScope } from '@/platform/container/react'
import styles from './network_image.module.css'
import { forgetPicture, pictureAddress, rememberPicture, unsignedMediaUrl } from './picture_address'

interface NetworkImageProps
  extends Omit<ComponentProps<'img'>, 'src' | 'ref' | 'onError' | 'onTransitionEnd'> {
  /** Signed. Only another picture loads anew, not the same one under a new signature. */
  url: string
  alt: string
  /** It covers what lies below. */
  onShown?: () => void
  /** It cannot be shown now. It is tried again under another signature, and whenever the member catches up. */
  onFailed?: () => void
}

/** A picture of the service. Until it is there, and when it fails, it lets see what lies below. */
export function NetworkImage({ url, className = '', ...rest }: NetworkImageProps) {
  const picture = unsignedMediaUrl(url)
  return <Picture key={picture} url={url} className={`${styles.image} ${className}`} {...rest} />
}

function Picture({ url, onLoad, onShown, onFailed, ...rest }: NetworkImageProps) {
  const scope = useScope()
  const [{ address, attempt }, setSource] = useState(() => ({ address: pictureAddress(url), attempt: 0 }))
  const [isBroken, setIsBroken] = useState(false)
  const tellOfFailure = useEffectEvent(() => onFailed?.())

  useEffect(() => {
    if (!isBroken) return
    const tryAgain = () => {
      setIsBroken(false)
      setSource(({ attempt }) => ({ address: url, attempt: attempt + 1 }))
    }
    // A remembered address may have expired, with the browser's copy gone.
    if (address !== url) return tryAgain()
    tellOfFailure()
    return scope.listen(catchUpProvider, tryAgain)
  }, [scope, isBroken, address, url])

  return (
    // biome-ignore lint/a11y/useAltText: the props require one
    <img
      key={attempt}
      decoding="async"
      draggable={false}
      {...rest}
      src={address}
      ref={showAtOnce}
      onLoad={event => {
        const image = event.currentTarget
        rememberPicture(url, address)
        image.dataset.shown ??= isOnScreen(image) ? 'late' : 'at once'
        onLoad?.(event)
        if (image.dataset.shown === 'at once') onShown?.()
      }}
      onTransitionEnd={onShown}
      onError={() => {
        forgetPicture(url)
        setIsBroken(true)
      }}
    />
  )
}

/** Nobody sees the others fade in, and each fade takes the browser a layer of its own. */
function isOnScreen(image: HTMLImageElement) {
  const { top, bottom } = image.getBoundingClientRect()
  return bottom > 0 && top < innerHeight
}

/** Without a fade, if the browser has it at hand. */
function showAtOnce(image: HTMLImageElement | null) {
  if (image?.complete && image.naturalWidth > 0) image.dataset.shown = 'at once'
}
