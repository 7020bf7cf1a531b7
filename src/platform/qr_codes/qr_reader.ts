interface QrReader {
  /** The texts of the codes in a picture, which it uses up. */
  read(picture: ImageBitmap): Promise<string[]>
  close(): void
}

interface Detector {
  detect(picture: ImageBitmap): Promise<{ rawValue: string }[]>
}

/** What browsers bring along, mostly on phones; not yet known to TypeScript. */
declare const BarcodeDetector: {
  new (options: { formats: string[] }): Detector
  getSupportedFormats(): Promise<string[]>
}

export async function openQrReader(): Promise<QrReader> {
  const isBuiltIn =
    'BarcodeDetector' in globalThis && (await BarcodeDetector.getSupportedFormats()).includes('qr_code')
  return isBuiltIn ? new BrowserQrReader() : new WorkerQrReader()
}

class BrowserQrReader implements QrReader {
  readonly #detector = new BarcodeDetector({ formats: ['qr_code'] })

  async read(picture: ImageBitmap) {
    const codes = await this.#detector.detect(picture)
    picture.close()
    return codes.map(code => code.rawValue)
  }

  close() {}
}

/** Our own reader, loaded when it is first needed: beside the page, which must go on moving. */
class WorkerQrReader implements QrReader {
  readonly #worker = new Worker(new URL('./qr_worker.ts', import.meta.url), { type: 'module' })

  read(picture: ImageBitmap) {
    return new Promise<string[]>((resolve, reject) => {
      this.#worker.onmessage = ({ data }: MessageEvent<string[]>) => resolve(data)
      this.#worker.onerror = event => reject(new Error(`The reader of QR codes failed: ${event.message}`))
      this.#worker.postMessage(picture, [picture])
    })
  }

  close() {
    this.#worker.terminate()
  }
}
