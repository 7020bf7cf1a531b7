// What becomes of the photos and videos that members pick, tried on a page of its own (pages/media.tsx).
import { expect } from '@playwright/test'
import { decode } from 'blurhash'
import { flatJpeg, flatWebp } from './flat_pictures'
import { test as base } from './journey'
import { pageAddress } from './pages/builds'

const test = base.extend({
  page: async ({ page }, use) => {
    await page.goto(await pageAddress('media'))
    await page.waitForFunction(() => window.media)
    await use(page)
  },
})

test('photos get small enough to send, and never larger than they were', async ({ page }) => {
  const prepared = await page.evaluate(async () => {
    const sizes = [
      ['image/jpeg', 4000, 3000],
      ['image/png', 1080, 9000],
      ['image/png', 300, 200],
      ['image/webp', 5000, 1],
    ] as const
    return Promise.all(
      sizes.map(async ([type, width, height]) => {
        const canvas = new OffscreenCanvas(width, height)
        const context = canvas.getContext('2d')!
        context.fillStyle = '#f00'
        context.fillRect(0, 0, width / 2, height)
        context.fillStyle = '#00f'
        context.fillRect(width / 2, 0, width / 2, height)
        const { file, thumbnail, sha256, blurhash } = await window.media.prepare(
          await canvas.convertToBlob({ type }),
        )
        const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', await file.content.arrayBuffer()))
        const bitmap = await createImageBitmap(file.content)
        return {
          sizes: [file, thumbnail!].map(({ width, height }) => `${width} × ${height}`),
          isAsSaid: bitmap.width === file.width && bitmap.height === file.height,
          type: file.content.type,
          isDigest: sha256 === Array.from(digest, byte => byte.toString(16).padStart(2, '0')).join(''),
          blurhash: blurhash!,
        }
      }),
    )
  })
  expect(prepared.map(each => each.sizes)).toEqual([
    ['1440 × 1080', '427 × 320'],
    ['492 × 4096', '320 × 2664'],
    ['300 × 200', '300 × 200'],
    ['4096 × 1', '4096 × 1'],
  ])
  for (const { isAsSaid, type, isDigest } of prepared)
    expect([isAsSaid, type, isDigest]).toEqual([true, 'image/webp', true])
  const [leftRed, , leftBlue, , rightRed, , rightBlue] = decode(prepared[0]!.blurhash, 2, 1)
  expect([leftRed! > leftBlue!, rightRed! < rightBlue!]).toEqual([true, true])
})

test('a photo of any size gets small, unless the phone would first have to hold it whole', async ({
  page,
}) => {
  const size = { width: 7120, height: 7120 }
  const files = [flatJpeg(size, 'by lines'), flatJpeg(size, 'as a whole'), flatWebp(size)]
  const prepare = (bytes: number[]) =>
    window.media.prepare(new Blob([new Uint8Array(bytes)], { type: 'image/jpeg' })).then(
      ({ file }) => file.width,
      error => error.statusCode,
    )
  const outcomes: unknown[] = []
  for (const file of files) outcomes.push(await page.evaluate(prepare, [...file]))
  expect(outcomes).toEqual([1080, 413, 413])
})

test('of what is picked, no more is taken than is allowed', async ({ page }) => {
  const file = (name: string, mimeType: string) => ({ name, mimeType, buffer: Buffer.from('') })
  const files = [file('a.mp4', 'image/jpeg'), file('b.MOV', ''), file('c.png', 'image/png')]
  const picked = page.evaluate(() => window.media.pick(2))
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button').click()
  await (await chooser).setFiles(files)
  expect(await picked).toEqual(['photo a.mp4', 'video b.MOV'])
})
