import { pickFiles } from '@/platform/files/file_picker'

/** A file from the phone's library or its camera. */
export interface PickedMedia {
  readonly file: File
  readonly isVideo: boolean
}

export type PhotoSource = 'gallery' | 'camera'

const photosAndVideos = 'image/*,video/*'
const videoName = /\.(mp4|mov|m4v|3gp|webm|mkv)$/i

/** Some phones don't say what a file is. */
const isVideo = ({ type, name }: File) => (type ? type.startsWith('video/') : videoName.test(name))

/** Photos and videos, at most so many: the browser's picker knows "one" and "several". */
export async function pickMedia(allowed: number): Promise<PickedMedia[]> {
  const files = await pickFiles({ accept: photosAndVideos, multiple: allowed > 1 })
  return files.slice(0, allowed).map(file => ({ file, isVideo: isVideo(file) }))
}

export async function takePhoto(): Promise<PickedMedia[]> {
  const file = await pickPhoto('camera')
  return file ? [{ file, isVideo: false }] : []
}

/** Straight from the phone's camera. No browser limits how long it runs. */
export async function recordVideo(): Promise<PickedMedia[]> {
  const files = await pickFiles({ accept: 'video/*', camera: true })
  return files.map(file => ({ file, isVideo: true }))
}

export async function pickPhoto(source: PhotoSource): Promise<File | undefined> {
  return (await pickFiles({ accept: 'image/*', camera: source === 'camera' }))[0]
}
