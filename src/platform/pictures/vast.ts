import type { Size } from '../photos/photo_edit'

/** In pixels. */
const most = {
  /** What most cameras take. */
  picture: 8192 * 6144,
  /** 8K: only phones that understand such films well take them. */
  ownFilm: 7680 * 4320,
  /** 4K. Players hold ten pictures and more at once. */
  film: 4096 * 2304,
}

/**
 * Whether a phone could not hold something once it is drawn, which no size of a file tells: 34 bytes can fill a
 * gigabyte, and end the app at each start. So what is vast is never drawn.
 */
export const isVast = ({ width, height }: Size, what: keyof typeof most = 'picture') =>
  width * height > most[what]

/** An `<img>` knows its size before it is drawn. */
export const isVastImage = ({ naturalWidth: width, naturalHeight: height }: HTMLImageElement) =>
  isVast({ width, height })

/** What is no picture is not vast either: whoever opens it finds that out. */
export async function isVastFile(photo: Blob): Promise<boolean> {
  const image = new Image()
  const address = URL.createObjectURL(photo)
  try {
    await new Promise(settle => {
      image.onload = image.onerror = settle
      image.src = address
    })
    return isVastImage(image)
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** The code of a problem: the photo or film that the member has picked is vast. */
export const tooLarge = 'TOO_LARGE'
