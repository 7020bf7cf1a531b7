import { type ComponentProps, useEffect, useEffectEvent, useState } from 'react'
import { AddressSearch } from '@/core/pictures/address_search'
import type { Picture } from '@/core/pictures/picture'
import {
  forgetPicture,
  pictureAddress,
  rememberPicture,
  unsignedMediaUrl,
} from '@/core/pictures/picture_address'
import { renewalsProvider } from '@/core/pictures/renewals'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { useScope } from '@/platform/container/react'
import styles from './network_image.module.css'

interface NetworkImageProps
  extends Omit<ComponentProps<'img'>, 'src' | 'ref' | 'onError' | 'onTransitionEnd'> {
  /** Only another one loads anew, not the same one under a new signature. */
  picture: Picture
  alt: string
  /** It covers what lies below. */
  onShown?: () => void
  /** It cannot be shown now. It is tried again whenever the member catches up. */
  onFailed?: () => void
}

/**
 * A picture of the service. When its address has expired, it learns the next one by itself. Until it is there, and
 * when it fails, it lets see what lies below.
 */
export function NetworkImage({ picture, className = '', ...rest }: NetworkImageProps) {
  const name = unsignedMediaUrl(picture.url)
  return <Shown key={name} picture={picture} className={`${styles.image} ${className}`} {...rest} />
}

function Shown({ picture, onLoad, onShown, onFailed, ...rest }: NetworkImageProps) {
  const { url } = picture
  const scope = useScope()
  const [search] = useState(() => new AddressSearch(scope.read(renewalsProvider)))
  const [{ address, attempt }, setSource] = useState(() => ({ address: pictureAddress(url), attempt: 0 }))
  const [isBroken, setIsBroken] = useState(false)
  const tellOfFailure = useEffectEvent(() => onFailed?.())
  const findNext = useEffectEvent(() => search.after(address, picture))

  useEffect(() => {
    if (!isBroken) return
    let isOver = false
    const load = (next: string) => {
      setIsBroken(false)
      setSource(({ attempt }) => ({ address: next, attempt: attempt + 1 }))
    }
    void findNext().then(next => {
      if (isOver) return
      if (next === undefined) tellOfFailure()
      else load(next)
    })
    const stopListening = scope.listen(catchUpProvider, () => {
      search.startAnew()
      load(url)
    })
    return () => {
      isOver = true
      stopListening()
    }
  }, [scope, search, isBroken, url])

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
        image.dataset.shown ??= isOfPhone(address) || !isOnScreen(image) ? 'at once' : 'late'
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

/** It has hardly been waited for. */
const isOfPhone = (address: string) => address.startsWith('blob:')

/** Nobody sees the others fade in, and each fade takes the browser a layer of its own. */
function isOnScreen(image: HTMLImageElement) {
  const { top, bottom } = image.getBoundingClientRect()
  return bottom > 0 && top < innerHeight
}

/** Without a fade, if the browser has it at hand. */
function showAtOnce(image: HTMLImageElement | null) {
  if (image?.complete && image.naturalWidth > 0) image.dataset.shown = 'at once'
}
