import { readFileSync } from 'node:fs'
import { chromium, type Page } from '@playwright/test'
import { type Darkroom, type Shot, setUp } from './darkroom'

export interface Picture {
  bytes: Buffer
  /** A small copy, 32 pixels wide, as red, green, blue, alpha. */
  small: { pixels: Uint8ClampedArray; width: number; height: number }
}

/** Scenes are fragment shaders, run in headless Chromium. */
export class Studio {
  private constructor(
    private readonly page: Page,
    readonly close: () => Promise<void>,
  ) {}

  static async open(): Promise<Studio> {
    const browser = await chromium.launch({
      executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
      // Mesa's software renderer: every machine paints alike, and it is some fifteen times as fast as Chromium's own.
      args: ['--use-gl=angle', '--use-angle=gl-egl', '--ignore-gpu-blocklist', '--disable-gpu-watchdog'],
      env: { ...process.env, LIBGL_ALWAYS_SOFTWARE: '1' },
    })
    const page = await browser.newPage()
    page.setDefaultTimeout(0)
    // tsx marks functions with this helper; the page has to know it too.
    await page.addInitScript('globalThis.__name = made => made')
    await page.goto('about:blank')
    await page.evaluate(setUp, { clean: source('clean.glsl'), develop: source('develop.glsl') })
    return new Studio(page, () => browser.close())
  }

  /** As WebP, as good as `most` bytes allow; without them, as PNG. */
  async take(shot: Shot, most?: number): Promise<Picture> {
    const { time = 0, ...fixed } = { variant: 0, view: [0, 0, 1], ...shot.uniforms }
    const fragment = settle(source('film.glsl') + source(shot.scene), fixed)
    const taken = await this.page.evaluate(([shot, fragment, most]) => darkroom.take(shot, fragment, most), [
      { ...shot, uniforms: { time } },
      fragment,
      most,
    ] as const)
    return {
      bytes: Buffer.from(taken.data, 'base64'),
      small: { ...taken.small, pixels: Uint8ClampedArray.from(taken.small.pixels) },
    }
  }
}

/** Makes constants of uniforms: where a condition depends on a uniform, the renderer works out both of its sides. */
function settle(fragment: string, values: Record<string, number | number[]>): string {
  return fragment.replace(/^uniform (\w+) (\w+);/gm, (line, type: string, name: string) => {
    const value = values[name]
    return value === undefined ? line : `const ${type} ${name} = ${type}(${value});`
  })
}

function source(file: string): string {
  const text = readFileSync(new URL(file, import.meta.url), 'utf8')
  return text.replace(/^#include "(.+)"$/gm, (_, other: string) => source(other))
}

declare const darkroom: Darkroom
