/*
 * Plays random changes from two phones against a service kept in memory, whose answers and news
 * may be late, repeated or lost. `scene` builds the service and the phones; for each step the test
 * sets the road first and then starts the change, because the request reads the road at once. In
 * the end both phones must hold the canvas of the service, and no change may still be under way.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { ApiException } from '@/core/network/api_exception'
import { LoadedValue } from '@/core/values/loaded_value'
import { type CanvasLayer, type LiveCanvas, newerCanvas } from '../domain/canvas_words'
import { CanvasChanges } from './canvas_changes'

/** What becomes of a request: 'repeated' has lost its first answer, 'unknown' every answer. */
type Fate = 'answered' | 'repeated' | 'unknown' | 'lost'

interface Road {
  readonly fate: Fate
  /** How late the answer is, and how late others hear of it. */
  readonly answer: number
  readonly news: number
}

const look = { color: '#FFFFFF', background: false, fontSize: 0.1, x: 0.5, y: 0.5, width: 0.5, rotation: 0 }

/**
 * Counts time in turns of the microtask queue, so delays need no clock and a failing run can be
 * repeated.
 */
async function pass(moments: number) {
  for (let i = 0; i < moments; i++) await Promise.resolve()
}

/** A picture at the service, and two phones from which it is written on. */
async function scene() {
  let canvas: LiveCanvas = { streamId: 's', revision: 0, elements: [] }
  let road: Road = { fate: 'answered', answer: 0, news: 0 }
  const refuse = (statusCode?: number) => new ApiException(statusCode ? { statusCode } : {})
  const become = (elements: readonly CanvasLayer[]) => {
    const now = { ...canvas, revision: canvas.revision + 1, elements }
    canvas = now
    // Both phones get the news, also the one that made the change. Late news may arrive after
    // newer ones, and `newerCanvas` keeps them from winning. `phones` is declared further down,
    // which works because nothing changes the canvas before `scene` has returned.
    for (const { held } of phones)
      void pass(road.news).then(() => held.update(known => newerCanvas(known, now)))
    return now
  }
  // A lost request changes nothing, an unknown one does its work and then fails without a status.
  // A repeated one runs twice: saving a new layer makes it revision 1, and the second run still
  // expects 0 and gets 409, though the words are there.
  const ask = async (request: () => LiveCanvas) => {
    const { fate, answer } = road
    if (fate === 'lost') throw refuse()
    if (fate !== 'answered') request()
    if (fate === 'unknown') throw refuse()
    const said = request()
    await pass(answer)
    return said
  }
  // Revision 0 stands for a layer that doesn't exist yet: without a layer it passes and gives
  // undefined, with one it is a conflict. A known revision of a layer that is gone gives 404.
  const find = (id: string, revision: number) => {
    const layer = canvas.elements.find(each => each.id === id)
    if (!layer && revision > 0) throw refuse(404)
    if ((layer?.revision ?? 0) !== revision) throw refuse(409)
    return layer
  }
  const repository: ConstructorParameters<typeof CanvasChanges>[1] = {
    save: (_, id, revision, content) =>
      ask(() => {
        const layer = find(id, revision)
        const next = { id, ownerId: 'm', revision: revision + 1, content }
        const all = canvas.elements
        return become(layer ? all.map(each => (each === layer ? next : each)) : [...all, next])
      }),
    remove: (_, { id, revision }) =>
      ask(() => {
        const layer = find(id, revision)
        return become(canvas.elements.filter(each => each !== layer))
      }),
    move: (_, id, revision, position) =>
      ask(() => {
        const layer = canvas.elements.find(each => each.id === id)
        if (!layer) throw refuse(404)
        // Any change to the canvas makes a position stale, so here the revision of the whole
        // counts, and the layer keeps its own.
        if (canvas.revision !== revision) throw refuse(409)
        // The position counts once the layer is taken out: moving a to 1 in a, b, c gives b, a, c.
        // One past the end puts it last.
        return become(canvas.elements.filter(each => each !== layer).toSpliced(position, 0, layer))
      }),
  }
  const phone = () => {
    const held: LoadedValue<LiveCanvas> = new LoadedValue(async () => newerCanvas(held.state.value, canvas))
    return { held, changes: new CanvasChanges('s', repository, held) }
  }
  const phones = [phone(), phone()]
  // The steps read the value of a phone without checking, so both must have loaded before the
  // first.
  for (const { held } of phones) await held.refresh()
  const take = (next: Road) => {
    road = next
  }
  const says = (text: string) => canvas.elements.some(({ content }) => content.text === text)
  return { phones, take, says, canvas: () => canvas }
}

test('whoever changes words hears the truth about it, and all phones end up with the same', async () => {
  const fate = fc.constantFrom<Fate>('answered', 'answered', 'repeated', 'unknown', 'lost')
  const step = fc.record({
    who: fc.nat(1),
    what: fc.constantFrom('write', 'write', 'edit', 'remove', 'raise'),
    which: fc.nat(3),
    road: fc.record({ fate, answer: fc.nat(8), news: fc.nat(8) }),
    /** Somebody does the next thing at the same moment. */
    isHasty: fc.boolean(),
  })
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 20 }), async steps => {
      const { phones, take, says, canvas } = await scene()
      let running: Promise<unknown>[] = []
      const write = async (changes: CanvasChanges, id: string, revision: number, text: string) => {
        const isSaved = await changes.save(id, revision, { ...look, text }).then(
          () => true,
          () => false,
        )
        // Alone, words are there exactly if saving succeeded. With others at the same moment,
        // saved words may already be edited or removed again, so there only a refusal can be
        // checked. Hasty steps are all started before the first ends, so the length is final here.
        if (running.length === 1) expect(says(text)).toBe(isSaved)
        // Words that were refused are nowhere, or the member would write them twice.
        else if (!isSaved) expect(says(text)).toBe(false)
      }
      for (const [i, { who, what, which, road, isHasty }] of steps.entries()) {
        const { held, changes } = phones[who]!
        const { revision, elements } = held.state.value!
        const layer = elements[which]
        // A phone with a change under way would throw at a second one, and all but writing needs a
        // layer.
        if (changes.state || (what !== 'write' && !layer)) continue
        take(road)
        // The index of the step makes ids and texts unique, so `says` can't find the words of
        // another step.
        if (what === 'write') running.push(write(changes, `${i}`, 0, `words ${i}`))
        else if (what === 'edit') running.push(write(changes, layer!.id, layer!.revision, `words ${i}`))
        else if (what === 'remove') running.push(changes.remove(layer!).catch(() => {}))
        else running.push(changes.move(layer!.id, revision, which + 1).catch(() => {}))
        if (isHasty) continue
        await Promise.all(running)
        running = []
      }
      await Promise.all(running)
      // News are at most 8 moments late, so the last have arrived after 10.
      await pass(10)
      for (const { held, changes } of phones) {
        expect(held.state.value).toEqual(canvas())
        expect(changes.state).toBe(false)
      }
    }),
    { numRuns: 300 },
  )
})
