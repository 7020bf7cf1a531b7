import encode, { init } from '@jsquash/webp/encode.js'

let loading: Promise<unknown> | undefined

/** What has failed is tried anew when somebody asks again: by itself, the encoder would fail for good. */
export function loadEncoder() {
  loading ??= init().catch(error => {
    loading = undefined
    throw error
  })
  return loading
}

/** For phones whose browser writes no WebP. Large, so it is loaded only there, and is no part of the offline copy. */
export async function writeWebp(pixels: ImageData, quality: number): Promise<Blob> {
  return new Blob([await encode(pixels, { quality: 100 * quality })], { type: 'image/webp' })
}
