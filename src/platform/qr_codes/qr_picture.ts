const size = 960
const border = 96

/** A PNG to send on: the dark squares of a code on white. */
export async function drawQrPicture(rows: readonly (readonly boolean[])[]): Promise<Blob> {
  const paper = Object.assign(document.createElement('canvas'), { width: size, height: size })
  const pen = paper.getContext('2d')!
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, size, size)
  pen.fillStyle = '#000'
  // On whole pixels, so that no hair of white is left between two squares.
  const edge = (i: number) => border + Math.round((i * (size - 2 * border)) / rows.length)
  for (const [y, row] of rows.entries())
    for (const [x, isDark] of row.entries())
      if (isDark) pen.fillRect(edge(x), edge(y), edge(x + 1) - edge(x), edge(y + 1) - edge(y))
  const picture = await new Promise<Blob | null>(resolve => paper.toBlob(resolve, 'image/png'))
  if (!picture) throw new Error('QR image encoding failed')
  return picture
}
