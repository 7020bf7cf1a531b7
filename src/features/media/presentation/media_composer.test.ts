/*
 * Tests `MediaComposer` with an outbox, uploads and an editor that are steered by hand. `open`
 * builds a composer with all three: `prepared` answers for the editor, `finish` ends an upload,
 * and `become` plays what happens to the outbox later. A second `open` with the parcels of the
 * first is the app after a restart. The name of a picture is also its `sha256`, so order and
 * content can be read from `shown` and from the parcels.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { ApiException } from '@/core/network/api_exception'
import type { Parcel, ParcelKind } from '@/core/outbox/parcel'
import { wait } from '@/platform/time/timers'
import type { PrepareMedia } from '../data/media_draft'
import type { Publishing } from '../data/publishing'
import type { MediaEditState } from '../domain/edit/media_edit'
import type { MediaWords } from '../domain/media_words'
import type { PreparedMedia } from '../domain/prepared_media'
import { keepsMedia, MediaComposer } from './media_composer'

/**
 * One test expects this very object back from `found`, so it must not be copied on its way.
 */
const words: MediaWords = { caption: 'Up before the fog', hashtags: [], tags: [] }

const photoOf = (sha256: string): PreparedMedia => ({
  kind: 'image',
  sha256,
  file: { content: new Blob([sha256]), width: 3, height: 4 },
})

type Waiting = readonly Parcel<Publishing>[]

/**
 * `before` is what the outbox holds from an earlier run. It is there only after `restored`: a
 * composer that looks sooner finds nothing.
 */
function open(maxMedia = 10, before: Waiting = []) {
  collectReports()
  // By `sha256`, in the order in which the uploads begin. Entries stay when an upload ends, so the
  // size tells how many were begun.
  const uploads = new Map<string, { signal: AbortSignal; finish: (failure?: Error) => void }>()
  const failures: unknown[] = []
  // It tells nobody of its changes: the composer looks at `state` after its own calls, and
  // `become` brings it the rest.
  const outbox = {
    state: [] as Waiting,
    async restored() {
      outbox.state = before
    },
    async add(
      kind: { name: string },
      content: unknown,
      { isUnfinished = false, ...address }: { id?: string; files?: object; isUnfinished?: boolean } = {},
    ) {
      // The composer tells parcels apart by their failure: with one, a parcel is refused or
      // unfinished; without, it waits to be sent.
      const failure = isUnfinished && { failure: new ApiException({}) }
      const parcel = { ...address, ...failure, content, kind: kind.name, sentAt: new Date() }
      outbox.state = [...outbox.state, parcel as Parcel<Publishing>]
    },
    async retry(sent: string, changes: object = {}) {
      const again = ({ failure: _, ...parcel }: Parcel) => ({ ...parcel, ...changes }) as Parcel<Publishing>
      outbox.state = outbox.state.map(each => (each.id === sent ? again(each) : each))
    },
    // The id changes, from `x` to `x again`, so the composer has to follow its parcel there or
    // take it for one that has arrived.
    async reopen(sent: string, changes: object = {}) {
      const another = { ...changes, id: `${sent} again`, failure: new ApiException({}) }
      outbox.state = outbox.state.map(each => (each.id === sent ? { ...each, ...another } : each))
      return another.id
    },
    isHeldUp: () => false,
    tellOfDelay() {},
    async withdraw(taken: string) {
      outbox.state = outbox.state.filter(({ id }) => id !== taken)
    },
  }
  const composer = new MediaComposer({
    maxMedia,
    uploads: {
      upload: ({ sha256 }, { signal } = {}) =>
        new Promise((resolve, reject) => {
          const finish = (failure?: Error) => (failure ? reject(failure) : resolve(`id of ${sha256}`))
          signal!.addEventListener('abort', () => reject(new Error('given up')))
          uploads.set(sha256, { signal: signal!, finish })
        }),
    },
    outbox,
    kind: { name: 'post' } as ParcelKind<Publishing>,
    run: action => action().catch(error => failures.push(error)),
  })
  // First the state, then the call: `follow` looks for the refused parcel in `outbox.state`, not
  // in what it is given.
  const become = (parcels: Waiting) => {
    outbox.state = parcels
    composer.follow(parcels)
  }

  // The pictures that are being prepared now. `begun` expects exactly one name, so it also proves
  // that no two are prepared at a time.
  const waiting = new Map<string, (outcome: 'ready' | 'left' | 'broken') => void>()
  const photo =
    (name: string): PrepareMedia =>
    () =>
      new Promise((resolve, reject) => {
        waiting.set(name, outcome => {
          waiting.delete(name)
          if (outcome === 'broken') reject(new Error(name))
          else resolve(outcome === 'ready' ? { prepared: photoOf(name) } : undefined)
        })
      })
  const add = (...names: string[]) => composer.add(names.map(photo))
  const begun = (name: string) => vi.waitFor(() => expect([...waiting.keys()]).toEqual([name]))
  const prepared = async (name: string, outcome: 'ready' | 'left' | 'broken' = 'ready') => {
    await begun(name)
    waiting.get(name)!(outcome)
  }
  const shown = () => composer.state.items.map(({ media }) => media?.sha256 ?? '…').join(' ')
  const parcels = () => outbox.state
  return { composer, add, begun, prepared, uploads, parcels, become, failures, shown }
}

test('pictures are prepared one after the other, uploaded at once, and sent off once in their order', async () => {
  // Five fit: `e` is the fifth, and the sixth is cut off. Ids count from 1, so 3 is `c`, which is
  // removed before its preparation begins.
  const { composer, add, prepared, uploads, parcels, failures, shown } = open(5)
  add('a', 'b', 'c', 'd')
  add('e', 'too many')
  composer.remove(3)
  expect(shown()).toBe('… … … …')
  await prepared('a')
  await prepared('b', 'broken')
  await prepared('d', 'left')
  await composer.publish(words)
  expect(parcels(), 'while one is still being prepared').toEqual([])
  await prepared('e')
  await vi.waitFor(() => expect([...uploads.keys()]).toEqual(['a', 'e']))
  expect(shown()).toBe('a e')
  expect(failures).toEqual([new Error('b')])

  // The later picture arrives first, and the earlier one fails. Neither changes the order in the
  // parcel, nor keeps `a` out of it.
  uploads.get('e')!.finish()
  uploads.get('a')!.finish(new Error('line dead'))
  await vi.waitFor(() => expect(composer.state.items.map(each => each.isUploaded)).toEqual([false, true]))
  expect(composer.state.items[0]!.error, 'which the form may tell').toEqual(new Error('line dead'))
  // The first call sets `isPublishing` before it waits for anything, so the second returns without
  // a parcel.
  await Promise.all([composer.publish(words), composer.publish(words)])
  expect(parcels().map(({ content }) => content.media.map(({ sha256 }) => sha256))).toEqual([['a', 'e']])
})

test('what was refused stands in the form again, also after a restart, and replaces itself', async () => {
  const first = open()
  first.add('a', 'b')
  await first.prepared('a')
  await first.prepared('b')
  await vi.waitFor(() => expect(first.shown()).toBe('a b'))
  await first.composer.publish(words)
  expect(first.composer.state).toMatchObject({ isPublishing: true, isPublished: false })
  const [parcel] = first.parcels()
  // With a failure the parcel no longer waits, but it is still in the outbox: it is neither being
  // published nor published.
  first.become([{ ...parcel!, failure: new ApiException({ statusCode: 403 }) }])
  expect(first.composer.state).toMatchObject({ isPublishing: false, isPublished: false })

  const { composer, parcels, shown, become } = open(10, first.parcels())
  await vi.waitFor(() => expect(composer.state.isReady).toBe(true))
  expect(composer.found).toBe(words)
  await vi.waitFor(() => expect(shown()).toBe('a b'))
  // The new composer counts from 1 again, so this is `a`. Publishing then retries the refused
  // parcel with the new content, and adds no second one.
  composer.remove(1)
  await composer.publish({ ...words, caption: 'Another' })
  expect(parcels().map(({ content }) => content)).toMatchObject([
    { words: { caption: 'Another' }, media: [{ sha256: 'b' }] },
  ])
  become([])
  expect(composer.state).toMatchObject({ isPublishing: false, isPublished: true })
})

test('however often it is edited again, or replaced, one upload runs, and none afterwards', async () => {
  const { composer, uploads } = open(1)
  let version = 0
  const editor: PrepareMedia = async () => ({
    prepared: photoOf(`version ${++version}`),
    editState: {} as MediaEditState,
  })
  // No upload is finished in this test, so one that was not aborted still runs.
  const running = () => [...uploads].flatMap(([name, { signal }]) => (signal.aborted ? [] : [name]))
  for (let round = 0; round < 3; round++) {
    composer.add([editor])
    await vi.waitFor(() => expect(composer.state.items[0]?.isEditable).toBe(true))
    const { id } = composer.state.items[0]!
    await composer.edit(id)
    // Both start from the same draft. The first puts its own in that place; the second finds it
    // changed and discards its own. In the first round, version 3 stays and version 4 goes.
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
  // `c` comes back from the editor after the form was left. `wait(0)` gives an upload the time to
  // begin, if one would.
  await prepared('c')
  await wait(0)
  expect(uploads.size).toBe(2)
  expect(failures).toEqual([])
})

test('what waits, and is changed, stands in the form as kept: whoever leaves loses nothing, and can discard it', async () => {
  const first = open()
  first.add('a')
  await first.prepared('a')
  await first.composer.publish(words)

  const { composer, parcels, shown } = open(10, first.parcels())
  await vi.waitFor(() => expect(composer.state.waiting).toHaveLength(1))
  // The parcel now has another id and a failure, so it becomes the form's refused one, with which
  // `keepsMedia` compares the pictures.
  await composer.change(composer.state.waiting[0]!)
  await vi.waitFor(() => expect(shown()).toBe('a'))
  expect(keepsMedia(composer.state)).toBe(true)
  await composer.clear()
  expect(parcels()).toEqual([])
})

test('what nobody can go on with is kept as it stands, once, and not sent', async () => {
  const { composer, add, prepared, begun, parcels } = open()
  const kept = () =>
    parcels().map(({ content, failure }) => [
      content.words.caption,
      content.media.map(({ sha256 }) => sha256).join(' '),
      failure !== undefined,
    ])
  add('a', 'b')
  await composer.keep({ hashtags: [], tags: [] })
  expect(kept(), 'of an empty form').toEqual([])
  await prepared('a')
  await begun('b')
  await Promise.all([composer.keep(words), composer.keep(words)])
  expect(kept()).toEqual([[words.caption, 'a', true]])
  // `b` has no media yet and is not in the kept parcel.
  expect(keepsMedia(composer.state), 'while another is being prepared').toBe(false)

  const whole = composer.prepared()
  await prepared('b')
  await whole
  // The parcel that was kept is reopened with the new content; `publish` then takes its failure
  // away.
  await composer.keep({ ...words, caption: 'Another' })
  expect(kept()).toEqual([['Another', 'a b', true]])
  await composer.publish(words)
  expect(kept()).toEqual([[words.caption, 'a b', false]])
})

test('what the editor never gives back takes nothing else with it', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { composer, add, prepared, begun, parcels } = open()
  add('a', 'b')
  await prepared('a')
  await begun('b')
  void composer.prepared().then(() => composer.keep(words))
  // Longer than the 100 seconds for which `prepared` waits at most. `b` is never answered, so `a`
  // is kept alone.
  await vi.advanceTimersByTimeAsync(110_000)
  expect(parcels().map(({ content }) => content.media.map(({ sha256 }) => sha256))).toEqual([['a']])
})
