import { type ComponentProps, useState } from 'react'
import styles from './network_image.module.css'
import { forgetPicture, pictureAddress, rememberPicture, unsignedMediaUrl } from './picture_address'

interface NetworkImageProps extends Omit<ComponentProps<'img'>, 'src' | 'ref'> {
  /** Signed. Only another picture loads anew, not the same one under a new signature. */
  url: string
  alt: string
}

/** A picture of the service. Until it is there, and when it fails, it lets see what lies below. */
export function NetworkImage({ url, className = '', ...rest }: NetworkImageProps) {
  const picture = unsignedMediaUrl(url)
  return <Picture key={picture} url={url} className={`${styles.image} ${className}`} {...rest} />
}

function Picture({ url, ...rest }: NetworkImageProps) {
  const [first] = useState(() => pictureAddress(url))
  const [hasFailed, setHasFailed] = useState(false)
  const address = hasFailed ? url : first
  return (
    // biome-ignore lint/a11y/useAltText: the props require one
    <img
      decoding="async"
      draggable={false}
      {...rest}
      src={address}
      ref={showAtOnce}
      onLoad={({ currentTarget: image }) => {
        rememberPicture(address)
        image.dataset.shown ??= 'late'
      }}
      onError={() => {
        forgetPicture(address)
        // A remembered address may have expired, with the browser's copy gone; and the next one may be better.
        setHasFailed(true)
      }}
    />
  )
}

/** Without a fade, if the browser has it at hand. */
function showAtOnce(image: HTMLImageElement | null) {
  if (image?.complete && image.naturalWidth > 0) image.dataset.shown = 'at once'
}
