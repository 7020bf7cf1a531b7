// Paints the faces, photos and clips that the local service's people show, and writes their list.
//   npx tsx tools/paint/paint.ts            everything
//   npx tsx tools/paint/paint.ts photos/    what begins so; the rest stays as it is
import { execFileSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { encode } from 'blurhash'
import * as painted from '../../service/content/index'
import type { Photo, Portrait } from '../../service/content/kinds'
import { photos } from './album'
import { portraits } from './people'
import { type Picture, type Shot, Studio } from './studio'

const folder = fileURLToPath(new URL('../../service/content/', import.meta.url))
const wanted = process.argv.slice(2)
const studio = await Studio.open()

function save(file: string, bytes: Uint8Array | string) {
  mkdirSync(dirname(folder + file), { recursive: true })
  writeFileSync(folder + file, bytes)
}

function blurhash({ small }: Picture): string {
  const [across, down] = small.width > small.height ? [4, 3] : small.width < small.height ? [3, 4] : [4, 4]
  return encode(small.pixels, small.width, small.height, across, down)
}

/** Paints what is wanted; of the rest, keeps what the list says. */
async function each<W extends { file: string }, P extends { file: string }>(
  works: W[],
  known: P[],
  paint: (work: W) => Promise<P>,
): Promise<P[]> {
  const done: P[] = []
  for (const work of works) {
    const before = known.find(one => one.file === work.file)
    if (wanted.length > 0 && !wanted.some(start => work.file.startsWith(start))) {
      if (before) done.push(before)
      continue
    }
    const start = performance.now()
    done.push(await paint(work))
    console.log(work.file, `${((performance.now() - start) / 1000).toFixed(1)} s`)
  }
  return done
}

async function still(file: string, shot: Shot, quality: number) {
  const picture = await studio.take(shot, quality)
  save(file, picture.bytes)
  return { file, width: shot.width, height: shot.height, blurhash: blurhash(picture) }
}

const lists = {
  portraits: await each(
    portraits,
    painted.portraits,
    async ({ file, looks, shot }): Promise<Portrait> => ({ ...(await still(file, shot, 0.82)), looks }),
  ),
  photos: await each(
    photos,
    painted.photos,
    async ({ file, caption, shot }): Promise<Photo> => ({ ...(await still(file, shot, 0.8)), caption }),
  ),
}
await studio.close()

save(
  'index.ts',
  `// Written by tools/paint.
import type { Clip, Photo, Portrait } from './kinds'

export const portraits: Portrait[] = ${JSON.stringify(lists.portraits)}

export const photos: Photo[] = ${JSON.stringify(lists.photos)}

export const clips: Clip[] = []
`,
)
execFileSync('npx', ['biome', 'check', '--write', `${folder}index.ts`], { stdio: 'inherit' })
