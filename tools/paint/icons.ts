// Writes the app's icons from its mark: npx tsx tools/paint/icons.ts
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'

const folder = fileURLToPath(new URL('../../public/icons/', import.meta.url))
const mark = readFileSync(new URL('../../src/app/widgets/brand/mark.svg', import.meta.url), 'utf8')

// A maskable icon may lose all but its middle four fifths; iOS rounds the corners itself. Of a badge the phone takes
// the form alone.
const icons = [
  { file: 'icon-32.png', size: 32, mark: 0.8, corner: 0.22 },
  { file: 'icon-192.png', size: 192, mark: 0.66, corner: 0.22 },
  { file: 'icon-512.png', size: 512, mark: 0.66, corner: 0.22 },
  { file: 'icon-maskable-512.png', size: 512, mark: 0.54, corner: 0 },
  { file: 'apple-touch-180.png', size: 180, mark: 0.62, corner: 0 },
  { file: 'badge-96.png', size: 96, mark: 1, corner: 0, isForm: true },
]

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
const page = await browser.newPage()
for (const { file, size, mark: share, corner, isForm } of icons) {
  await page.setViewportSize({ width: size, height: size })
  await page.setContent(`
    <style>
      body { margin: 0 }
      main { height: 100vh; display: grid; place-items: center; background: ${isForm ? 'none' : '#0f0e0c'}; border-radius: ${corner * size}px }
      svg { width: ${share * size}px; ${isForm ? 'filter: brightness(0) invert(1)' : ''} }
    </style><main>${mark}</main>`)
  await page.screenshot({ path: folder + file, omitBackground: true })
}
await browser.close()
