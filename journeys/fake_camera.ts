import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Fixtures, PlaywrightTestOptions, PlaywrightWorkerOptions } from '@playwright/test'
import { encodeQR } from 'qr'

const [width, height] = [640, 480]
const black = 16
const white = 235

type Options = Fixtures<object, object, PlaywrightTestOptions, PlaywrightWorkerOptions>

// These options need a worker of their own, so journeys that use them stand in files of their own.

/** Two cameras that show something moving, a microphone that beeps, and lines to media rooms. */
export const filmingDevices = (framesASecond: number) => [
  `--use-fake-device-for-media-stream=device-count=2,fps=${framesASecond}`,
  '--use-fake-ui-for-media-stream',
  // On a machine without a network, media can take no other way.
  '--allow-loopback-in-peer-connection',
]

/** `test.use(filming)`. More frames than a journey can tell apart would only keep the machine from everything else. */
export const filming: Options = {
  permissions: ['camera', 'microphone'],
  launchOptions: [
    async ({ launchOptions }, use) => {
      await use({ ...launchOptions, args: [...(launchOptions.args ?? []), ...filmingDevices(10)] })
    },
    { scope: 'worker' },
  ],
}

/** `test.use(cameraShowing('https://…'))`: the phone's camera looks at a QR code with this text. */
export const cameraShowing = (text: string): Options => ({
  permissions: ['camera'],
  launchOptions: [
    async ({ launchOptions }, use) => {
      const directory = mkdtempSync(join(tmpdir(), 'camera-'))
      const video = join(directory, 'code.y4m')
      writeFileSync(video, filmed(text))
      const camera = [
        '--use-fake-device-for-media-stream',
        `--use-file-for-fake-video-capture=${video}`,
        // Playwright's headless browser cannot ask for a permission: this grants it.
        '--use-fake-ui-for-media-stream',
      ]
      await use({ ...launchOptions, args: [...(launchOptions.args ?? []), ...camera] })
      rmSync(directory, { recursive: true })
    },
    { scope: 'worker' },
  ],
})

/** One picture that the browser shows over and over, in the plainest of video formats. */
function filmed(text: string) {
  const code = encodeQR(text, 'raw', { border: 4 })
  const module = Math.floor(height / code.length)
  const pixels = Buffer.alloc(width * height, white)
  for (let y = 0; y < height; y++)
    for (let x = 0; x < height; x++)
      if (code[Math.floor(y / module)]?.[Math.floor(x / module)]) pixels[y * width + x + 80] = black
  const colourless = Buffer.alloc((width * height) / 2, 128)
  return Buffer.concat([
    Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 C420jpeg\nFRAME\n`),
    pixels,
    colourless,
  ])
}
