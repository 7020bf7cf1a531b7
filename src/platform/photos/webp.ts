import encode from '@jsquash/webp/encode.js'

/** For phones whose browser writes no WebP. Large, so it is loaded only there, and is no part of the offline copy. */
export async function writeWebp(pixels: ImageData, quality: number): Promise<Blob> {
  return new Blob([await encode(pixels, { quality: 100 * quality })], { type: 'image/webp' })
}
