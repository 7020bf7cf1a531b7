/** The phone's own floating window, which shows a video while the app is out of sight. Not every browser has one. */
export async function openPictureWindow(video: HTMLVideoElement) {
  await video.requestPictureInPicture?.()
}

export async function closePictureWindow(video: HTMLVideoElement) {
  if (document.pictureInPictureElement === video) await document.exitPictureInPicture()
}
