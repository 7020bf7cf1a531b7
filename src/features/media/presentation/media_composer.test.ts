import { expect, test, vi } from 'vitest'
import { Errands } from '@/core/auth/errands'
import { collectReports } from '@/core/auth/testing'
import { ApiException } from '@/core/network/api_exception'
import { DrivenLifecycle } from '@/platform/lifecycle'
import { wait } from '@/platform/timers'
import type { PrepareMedia } from '../data/media_draft'
import type { MediaEditState } from '../domain/edit/media_edit'
import type { PreparedMedia } from '../domain/prepared_media'
import { MediaComposer } from './media_composer'

const words = 'Up before the fog'

function open(maxMedia = 10) {
  collectReports()
  const uploads = new Map<string, { signal: AbortSignal; finish: (failure?: Error) => void }>()
  const published: (readonly string[])[] = []
  const failures: unknown[] = []
  const lifecycle = new DrivenLifecycle()
  const composer = new MediaComposer<string>({
    maxMedia,
    uploads: {
      upload: ({ sha256 }, { signal } = {}) =>
        new Promise((resolve, reject) => {
          const finish = (failure?: Error) => (failure ? reject(failure) : resolve(`id of ${sha256}`))
          signal!.addEventListener('abort', () => reject(new Error('given up')))
          uploads.set(sha256, { signal: signal!, finish })
        }),
    },
    publication: {
      hasBegun: false,
      send: async mediaIds => void published.push(mediaIds),
    },
    lifecycle,
    errands: new Errands(),
    run: action => action().catch(error => failures.push(error)),
  })

  const waiting = new Map<string, (outcome: 'ready' | 'left' | 'broken') => void>()
  const photo =
    (name: string): PrepareMedia =>
    () =>
      new Promise((resolve, reject) => {
        waiting.set(name, outcome => {
          waiting.delete(name)
          if (outcome === 'broken') reject(new Error(name))
          else resolve(outcome === 'ready' ? { prepared: { sha256: name } as PreparedMedia } : undefined)
        })
      })
  const add = (...names: string[]) => composer.add(names.map(photo))
  const begun = (name: string) => vi.waitFor(() => expect([...waiting.keys()]).toEqual([name]))
  const prepared = async (name: string, outcome: 'ready' | 'left' | 'broken' = 'ready') => {
    await begun(name)
    waiting.get(name)!(outcome)
  }
  const shown = () => composer.state.items.map(({ media }) => media?.sha256 ?? '…').join(' ')
  return { composer, lifecycle, add, begun, prepared, uploads, published, failures, shown }
}

test('pictures are prepared one after the other, uploaded at once, and published in their order', async () => {
  const { composer, add, prepared, uploads, published, failures, shown } = open(5)
  add('a', 'b', 'c', 'd')
  add('e', 'too many')
  composer.remove(3)
  expect(shown()).toBe('… … … …')
  await prepared('a')
  await prepared('b', 'broken')
  await prepared('d', 'left')
  expect(await composer.publish(words), 'while one is still being prepared').toBe(false)
  await prepared('e')
  await vi.waitFor(() => expect([...uploads.keys()]).toEqual(['a', 'e']))
  expect(shown()).toBe('a e')
  expect(failures).toEqual([new Error('b')])

  uploads.get('e')!.finish()
  uploads.get('a')!.finish(new Error('line dead'))
  await vi.waitFor(() => expect(composer.state.items.map(each => each.isUploaded)).toEqual([false, true]))
  const done = composer.publish(words)
  expect(await composer.publish(words), 'a second tap').toBe(false)
  await vi.waitFor(() => uploads.get('a')!.finish())
  expect(await done).toBe(true)
  expect(published).toEqual([['id of a', 'id of e']])
})

test('what fails because the phone has stopped the app goes on when the member is back', async () => {
  const { composer, add, prepared, lifecycle, uploads, published } = open()
  add('a')
  await prepared('a')
  await vi.waitFor(() => expect(uploads.size).toBe(1))
  const done = composer.publish(words)
  lifecycle.change({ state: 'frozen' })
  uploads.get('a')!.finish(new ApiException({}))
  uploads.clear()
  await wait(0)
  expect(uploads.size, 'nothing moves meanwhile').toBe(0)
  lifecycle.change({ state: 'resumed' })
  await vi.waitFor(() => uploads.get('a')!.finish())
  expect(await done).toBe(true)
  expect(published).toEqual([['id of a']])
})

test('however often it is edited again, or replaced, one upload runs, and none afterwards', async () => {
  const { composer, uploads } = open(1)
  let version = 0
  const editor: PrepareMedia = async () => ({
    prepared: { sha256: `version ${++version}` } as PreparedMedia,
    editState: {} as MediaEditState,
  })
  const running = () => [...uploads].flatMap(([name, { signal }]) => (signal.aborted ? [] : [name]))
  for (let round = 0; round < 3; round++) {
    composer.add([editor])
    await vi.waitFor(() => expect(composer.state.items[0]?.isEditable).toBe(true))
    const { id } = composer.state.items[0]!
    await composer.edit(id)
    await Promise.all([composer.edit(id), composer.edit(id)])
    expect(running()).toEqual([composer.state.items[0]!.media!.sha256])
    composer.remove(id)
    expect(running()).toEqual([])
  }
  composer.add([editor])
  await vi.waitFor(() => expect(running()).toHaveLength(1))
  composer.dispose()
  expect(running()).toEqual([])
})

test('what is taken out, or left, is not uploaded any further', async () => {
  const { composer, add, begun, prepared, uploads, failures } = open()
  add('a', 'b', 'c')
  await prepared('a')
  await prepared('b')
  await begun('c')
  composer.remove(1)
  expect([...uploads.values()].map(({ signal }) => signal.aborted)).toEqual([true, false])
  composer.dispose()
  expect(uploads.get('b')!.signal.aborted).toBe(true)
  await prepared('c')
  await wait(0)
  expect(uploads.size).toBe(2)
  expect(failures).toEqual([])
})
