/*
 * Answers each bitmap with the texts of its QR codes, freeing the bitmap first.
 */
import { BarcodeDetector } from 'qr/decode.js'

const detector = new BarcodeDetector({ formats: ['qr_code'] })

addEventListener('message', async ({ data: picture }: MessageEvent<ImageBitmap>) => {
  const codes = await detector.detect(picture)
  picture.close()
  postMessage(codes.map(code => code.rawValue))
})
