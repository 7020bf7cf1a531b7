/** Draws a moving picture as it begins; fails when the picture can't be had. */
export async function drawFirstFrame(canvas: HTMLCanvasElement, address: string) {
  const picture = new Image()
  picture.src = address
  await picture.decode()
  canvas.width = picture.naturalWidth
  canvas.height = picture.naturalHeight
  canvas.getContext('2d')!.drawImage(picture, 0, 0)
}
