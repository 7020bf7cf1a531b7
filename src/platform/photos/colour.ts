/** Changes the colours of pixels. In plain code, and so alike on all phones: Safari's canvas knows no filters. */
export function colour(pixels: Uint8ClampedArray, matrix: readonly number[]) {
  const [rr, rg, rb, ra, r1, gr, gg, gb, ga, g1, br, bg, bb, ba, b1] = matrix as number[] & { length: 20 }
  // No pixel is see-through any more, so the part of the opacity is the same everywhere.
  const red = 255 * (ra! + r1!)
  const green = 255 * (ga! + g1!)
  const blue = 255 * (ba! + b1!)
  for (let i = 0; i < pixels.length; i += 4) {
    const r = pixels[i]!
    const g = pixels[i + 1]!
    const b = pixels[i + 2]!
    pixels[i] = rr! * r + rg! * g + rb! * b + red
    pixels[i + 1] = gr! * r + gg! * g + gb! * b + green
    pixels[i + 2] = br! * r + bg! * g + bb! * b + blue
  }
}
