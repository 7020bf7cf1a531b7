// What becomes of films that are cut and changed, tried on a page of its own (pages/films.tsx).
import { expect } from '@playwright/test'
import type { FilmEdit } from '@/platform/films/film_edit'
import { test as base } from './journey'
import { pageAddress } from './pages/builds'

const test = base.extend({
  page: async ({ page }, use) => {
    await page.goto(await pageAddress('films'))
    await page.waitForFunction(() => window.films)
    await use(page)
  },
})

const [red, green, blue, white, black] = ['f00', '0f0', '00f', 'fff', '000']
const whole = { left: 0, top: 0, width: 1, height: 1 }
/** Red becomes blue, and blue red. */
const exchanged = [...[0, 0, 1, 0, 0], ...[0, 1, 0, 0, 0], ...[1, 0, 0, 0, 0], ...[0, 0, 0, 1, 0]]

interface Case {
  readonly edit?: Partial<Pick<FilmEdit, 'volume' | 'look'>>
  /** A black quarter over the upper left. */
  readonly isWrittenOn?: boolean
  readonly song?: 'aac' | 'opus' | 'pcm-s16'
  readonly isOnItsSide?: boolean
  readonly isLarge?: boolean
  readonly isStretched?: boolean
  readonly size?: string
  readonly first?: readonly string[]
  readonly heard?: Record<number, readonly [from: number, to: number, volume: number]>
}

const upright = [red, green, blue, white]
const own = { 500: [0, 1000, 1], 700: [1000, 2000, 1] } as const
const sung = { 900: [500, 1500, 0.5] } as const

const cases: Record<string, Case> = {
  'only cut': {},
  mirrored: { edit: { look: { ...whole, flipHorizontal: true } }, first: [green, red, white, blue] },
  turned: {
    edit: { look: { ...whole, quarterTurns: 1 } },
    size: '80 × 160',
    first: [blue, red, white, green],
  },
  cropped: {
    edit: { look: { ...whole, left: 0.5, width: 0.5 } },
    size: '80 × 80',
    first: [green, green, white, white],
  },
  coloured: { edit: { look: { ...whole, colorMatrix: exchanged } }, first: [blue, green, red, white] },
  'written on': { isWrittenOn: true, first: [black, green, blue, white] },
  'in full size': { isLarge: true, size: '1450 × 720' },
  'kept narrower than it is shown': { isStretched: true, size: '1024 × 512' },
  'taken upright': { isOnItsSide: true, size: '80 × 160', first: [blue, red, white, green] },
  quiet: { edit: { volume: 0.3 }, heard: { 500: [0, 1000, 0.3], 700: [1000, 2000, 0.3] } },
  muted: { edit: { volume: 0 }, heard: {} },
  'with a song': { song: 'aac', heard: { ...own, ...sung } },
  'with a song of another kind': { song: 'opus', heard: { ...own, ...sung } },
  'all of it': {
    isOnItsSide: true,
    isWrittenOn: true,
    song: 'pcm-s16',
    edit: {
      volume: 0,
      look: {
        left: 0,
        top: 0,
        width: 0.5,
        height: 1,
        quarterTurns: 3,
        flipVertical: true,
        colorMatrix: exchanged,
      },
    },
    size: '160 × 40',
    // Upright there are blue and white on the left: mirrored, turned, with other colours, and black over them.
    first: [black, red, white, red],
    heard: sung,
  },
}

/** As if the decoder of an Android had left its pictures on the graphics card, where they are red, green and blue. */
const android = `{
  Object.defineProperty(navigator, 'userAgent', { value: 'Android 10; Chrome/140', configurable: true })
  const canvas = new OffscreenCanvas(1, 1)
  globalThis.VideoDecoder = class extends VideoDecoder {
    constructor({ output, error }) {
      const put = picture => {
        const { timestamp, duration, visibleRect } = picture
        Object.assign(canvas, { width: visibleRect.width, height: visibleRect.height })
        canvas.getContext('2d').drawImage(picture, 0, 0)
        picture.close()
        output(new VideoFrame(canvas, { timestamp, duration }))
      }
      super({ output: put, error })
    }
  }
};`

for (const [phone, scripts] of Object.entries({ 'a phone': '', 'an Android': android }))
  test(`on ${phone}, a film is cut, changed and given another sound, exactly as asked`, async ({ page }) => {
    await page.route('**/film_worker*', async route => {
      const answer = await route.fetch()
      await route.fulfill({ response: answer, body: scripts + (await answer.text()) })
    })
    const results = await page.evaluate(async cases => {
      const scenes = [
        { colours: ['#000', '#000', '#000', '#000'], tone: 300 },
        { colours: ['#f00', '#0f0', '#00f', '#fff'], tone: 500 },
        { colours: ['#fff', '#fff', '#fff', '#fff'], tone: 700 },
        { colours: ['#000', '#000', '#000', '#000'], tone: 300 },
      ]
      const film = await window.films.take(scenes)
      const turned = await window.films.take(scenes, { rotation: 90 })
      const stretched = await window.films.take(scenes, { width: 1024, height: 512, keptWidth: 720 })
      const large = await window.films.take(scenes, { width: 1612, height: 800 })
      const melody = [300, 900, 300].map(tone => ({ colours: [], tone }))
      return Promise.all(
        cases.map(
          async ({ edit, isWrittenOn, song, isOnItsSide, isLarge, isStretched, size = '160 × 80' }) => {
            const [width, height] = size.split(' × ').map(Number) as [number, number]
            const canvas = new OffscreenCanvas(width, height)
            canvas.getContext('2d')!.fillRect(0, 0, width / 2, height / 2)
            const added = song && {
              sound: await window.films.take(melody, { codec: song }),
              ...{ start: 1e6, end: 2e6, offset: 0.5e6, volume: 0.5 },
            }
            const layers = isWrittenOn && canvas.transferToImageBitmap()
            const whole = { start: 1e6, end: 3e6, volume: 1 }
            const taken = isLarge ? large : isStretched ? stretched : isOnItsSide ? turned : film
            return window.films.render(taken, {
              ...whole,
              ...edit,
              ...(layers && { layers }),
              ...(added && { added }),
            })
          },
        ),
      )
    }, Object.values(cases))
    for (const [i, [name, { size = '160 × 80', first = upright, heard = own }]] of Object.entries(
      cases,
    ).entries()) {
      const expected = Object.entries(heard).map(([tone, [from, to, volume]]) => [
        tone,
        [expect.closeTo(from, -2), expect.closeTo(to, -2), expect.closeTo(volume, 1)],
      ])
      expect.soft(results[i], name).toMatchObject({
        size,
        first,
        cover: first,
        isAsSaid: true,
        durations: [2000, 2000],
        heard: Object.fromEntries(expected),
      })
    }
  })

test('without codecs a film is cut where a picture stands on its own', async ({ page }) => {
  // Workers hear nothing of scripts that are put into pages.
  await page.route('**/film_worker*', async route => {
    const answer = await route.fetch()
    await route.fulfill({ response: answer, body: `delete globalThis.VideoEncoder;${await answer.text()}` })
  })
  const { facts, result, late } = await page.evaluate(async () => {
    const scenes = [
      { colours: ['#000', '#000', '#000', '#000'], tone: 300 },
      { colours: ['#f00', '#0f0', '#00f', '#fff'], tone: 500 },
      { colours: ['#fff', '#fff', '#fff', '#fff'], tone: 700 },
    ]
    const film = await window.films.take(scenes, { rotation: 90 })
    const sound = await window.films.take([{ colours: [], tone: 900 }])
    const added = { sound, start: 0, end: 0.5e6, offset: 0.2e6, volume: 1 }
    return {
      facts: await window.films.inspect(film),
      result: await window.films.render(film, { start: 1e6, end: 2e6, volume: 0, added }),
      late: await window.films.render(await window.films.take(scenes, { late: 0.4 }), {
        start: 0,
        end: 1.9e6,
        volume: 1,
      }),
    }
  })
  expect(facts).toMatchObject({ canChangePictures: false, keyTimes: [0, 1e6, 2e6], width: 80, height: 160 })
  expect(result).toMatchObject({
    size: '80 × 160',
    first: [blue, red, white, green],
    last: [blue, red, white, green],
    cover: [blue, red, white, green],
    isAsSaid: true,
    heard: { 900: [expect.closeTo(200, -2), expect.closeTo(700, -2), expect.closeTo(1, 1)] },
  })
  expect(late, 'a picture that begins after the sound stays in step with it').toMatchObject({
    begins: expect.closeTo(400, -2),
    heard: { 300: [expect.closeTo(0, -2), expect.closeTo(1000, -2), expect.closeTo(1, 1)] },
    durations: [1900, expect.closeTo(1900, -2)],
  })
})

test('what was cut away is never shared: a phone that cannot write the rest in its size takes another, or fails', async ({
  page,
}) => {
  await page.route('**/film_worker*', async route => {
    const answer = await route.fetch()
    const limited = `{
      const ask = VideoEncoder.isConfigSupported.bind(VideoEncoder)
      VideoEncoder.isConfigSupported = async config => {
        const isWithin = config.width <= 1440 && config.height >= 32
        return isWithin ? ask(config) : { supported: false, config }
      }
    };`
    await route.fulfill({ response: answer, body: limited + (await answer.text()) })
  })
  const seen = await page.evaluate(async () => {
    const film = await window.films.take([{ colours: ['#f00', '#0f0', '#00f', '#fff'] }], {
      width: 2160,
      height: 1080,
    })
    const pieces = [
      { width: 1, height: 0.5 },
      { width: 0.01, height: 0.02 },
      { width: 1, height: 0.02 },
    ]
    const made = pieces.map(piece =>
      window.films.render(film, { start: 0, end: 1e6, volume: 1, look: { left: 0, top: 0, ...piece } }).then(
        ({ first, size }) => `${size}: ${first.join(' ')}`,
        ({ name }: Error) => name,
      ),
    )
    return Promise.all(made)
  })
  expect(seen).toEqual(['1080 × 270: f00 0f0 f00 0f0', '42 × 42: f00 f00 f00 f00', 'FilmProblem'])
})

test('a film of which nothing could be made is refused when it is opened', async ({ page }) => {
  const refusals = await page.evaluate(() =>
    Promise.all(
      (['pictures', 'sound', 'size'] as const).map(async part =>
        window.films.inspect(await window.films.pretend(part)).then(
          () => 'opened',
          (error: Error) => error.name,
        ),
      ),
    ),
  )
  expect(refusals).toEqual(['FilmProblem', 'FilmProblem', 'FilmProblem'])
})

test('beyond a damaged place, the editor shows a film as before', async ({ page }) => {
  const seen = await page.evaluate(async () =>
    window.films.show(await window.films.pretend('middle'), [0.5e6, 1.5e6, 2.5e6, 1.2e6, 0]),
  )
  expect(seen).toEqual([red, 'FilmProblem', blue, 'FilmProblem', red])
})
