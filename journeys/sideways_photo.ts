/**
 * Runs in a page and gives what a camera writes that was held sideways: the picture lies on its side, and a note says
 * so. Upright, red grows to the right and green to the bottom: each colour tells its place. Its sides divide badly.
 */
export async function takeSidewaysPhoto(): Promise<number[]> {
  const canvas = new OffscreenCanvas(1777, 1234)
  const context = canvas.getContext('2d')!
  context.setTransform(0, -1, 1, 0, 0, 1234)
  context.globalCompositeOperation = 'lighter'
  for (const [colour, x, y] of [['#f00', 1234, 0] as const, ['#0f0', 0, 1777] as const]) {
    const gradient = context.createLinearGradient(0, 0, x, y)
    gradient.addColorStop(0, '#000')
    gradient.addColorStop(1, colour)
    context.fillStyle = gradient
    context.fillRect(0, 0, 1234, 1777)
  }
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 })
  const [start, mark, ...rest] = new Uint8Array(await blob.arrayBuffer())
  const note =
    'ff e1 00 22 45 78 69 66 00 00 49 49 2a 00 08 00 00 00 01 00 12 01 03 00 01 00 00 00 06 00 00 00 00 00 00 00'
  return [start!, mark!, ...note.split(' ').map(byte => Number.parseInt(byte, 16)), ...rest]
}
