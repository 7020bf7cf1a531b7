import { type ComponentProps, useEffect, useEffectEvent, useId, useState } from 'react'
import type { Picture } from '@/core/pictures/picture'
import {
  forgetPicture,
  pictureAddress,
  rememberPicture,
  unsignedMediaUrl,
} from '@/core/pictures/picture_address'
import { type Attempt, pictureSearchProvider } from '@/core/pictures/picture_search'
import { renewalsProvider } from '@/core/pictures/renewals'
import { provider } from '@/platform/container/container'
import { useScope, useWatch } from '@/platform/container/react'
import { isVastImage } from '@/platform/pictures/vast'
import styles from './network_image.module.css'

interface NetworkImageProps
  extends Omit<ComponentProps<'img'>, 'src' | 'ref' | 'onError' | 'onTransitionEnd'> {
  /** Only another picture is loaded anew, not the same one under an address with a new signature. */
  picture: Picture
  alt: string
  /** How often the member has asked for the picture again: each time, it begins to load anew. */
  retries?: number
  /** Called when the picture covers what lies below. */
  onShown?: () => void
  /** Called when the picture can't be loaded now. It is tried again as long as somebody looks. */
  onFailed?: () => void
}

/**
 * A picture of the service. When its address has expired, it learns the next one by itself. Until it is there, and
 * when it fails, it lets see what lies below.
 */
export function NetworkImage({ picture, className = '', retries = 0, ...rest }: NetworkImageProps) {
  const name = unsignedMediaUrl(picture.url)
  return (
    <Shown
      key={`${name} ${retries}`}
      picture={picture}
      retries={retries}
      className={`${styles.image} ${className}`}
      {...rest}
    />
  )
}

/** In place of a search for another address, which most pictures never need. */
const noSearchProvider = provider('noSearch', (): Attempt => ({ number: 0, isLost: false }))

function Shown({ picture, retries = 0, onLoad, onShown, onFailed, ...rest }: NetworkImageProps) {
  const { url, source } = picture
  const scope = useScope()
  const searchProvider = pictureSearchProvider(useId())
  const [first] = useState(() => pictureAddress(url))
  const [isSought, setIsSought] = useState(false)
  const { address = first, number, isLost } = useWatch(isSought ? searchProvider : noSearchProvider)

  const begin = useEffectEvent(() => {
    if (retries > 0 && source) scope.read(renewalsProvider).forget(source.path)
  })
  useEffect(() => begin(), [])
  const tellOfFailure = useEffectEvent(() => onFailed?.())
  useEffect(() => {
    if (isLost) tellOfFailure()
  }, [isLost])
  const hear = useEffectEvent(() => isSought && scope.read(searchProvider.controller).hear(picture))
  // biome-ignore lint/correctness/useExhaustiveDependencies: another address is news
  useEffect(() => void hear(), [url])

  const lookElsewhere = () => {
    forgetPicture(url)
    setIsSought(true)
    void scope.read(searchProvider.controller).failed(address, picture)
  }

  return (
    // biome-ignore lint/a11y/useAltText: the props require one
    <img
      key={number}
      decoding="async"
      draggable={false}
      {...rest}
      src={address}
      ref={showAtOnce}
      onLoad={event => {
        const image = event.currentTarget
        // It counts as broken. As long as it is not shown, the browser does not open it.
        if (isVastImage(image)) return lookElsewhere()
        rememberPicture(url, address)
        if (isSought) scope.read(searchProvider.controller).found()
        image.dataset.shown ??= isOfPhone(address) || !isOnScreen(image) ? 'at once' : 'late'
        onLoad?.(event)
        if (image.dataset.shown === 'at once') onShown?.()
      }}
      onTransitionEnd={onShown}
      onError={lookElsewhere}
    />
  )
}

/** A picture from this phone needs no fade: nobody has waited for it. */
const isOfPhone = (address: string) => address.startsWith('blob:')

/** Only pictures on the screen fade in: each fade costs the browser a layer of its own. */
function isOnScreen(image: HTMLImageElement) {
  const { top, bottom } = image.getBoundingClientRect()
  return bottom > 0 && top < innerHeight
}

/** Shows a picture without a fade if the browser has it at hand. */
function showAtOnce(image: HTMLImageElement | null) {
  if (image?.complete && image.naturalWidth > 0 && !isVastImage(image)) image.dataset.shown = 'at once'
}
