/** The phone's own floating window, which shows a video while the app is out of sight. Not every browser has one. */
export async function openPictureWindow(video: HTMLVideoElement) {
  await video.requestPictureInPicture?.()
}

export async function closePictureWindow(video: HTMLVideoElement) {
  if (document.pictureInPictureElement === video) await document.exitPictureInPicture()
}

/** Tells whether it shows this video, until the returned function is called. The member may close it there. */
export function followPictureWindow(video: HTMLVideoElement, tell: (isShown: boolean) => void) {
  const waiting = new AbortController()
  const { signal } = waiting
  video.addEventListener('enterpictureinpicture', () => tell(true), { signal })
  video.addEventListener('leavepictureinpicture', () => tell(false), { signal })
  return () => waiting.abort()
}
