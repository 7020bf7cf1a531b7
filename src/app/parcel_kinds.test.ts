import { createHash } from 'node:crypto'
import fc from 'fast-check'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { parcelKinds } from './parcel_kinds'
import { kindOf, kinds, type Way } from './testing/kinds'
import { Phone, pass, settled } from './testing/phone'
import { Scene, type Thing } from './testing/scene'
import { closeService, type Fault, type Member, openService, Service } from './testing/service'

beforeAll(openService)
afterAll(closeService)
beforeEach(() => void collectReports())
// The browser's hashing takes real time, and the test's clock does not wait for it.
beforeEach(() => {
  const hash = (data: Uint8Array) => new Uint8Array(createHash('sha256').update(data).digest()).buffer
  vi.spyOn(crypto.subtle, 'digest').mockImplementation(async (_, data) => hash(data as Uint8Array))
})
// Loading the code for the first photo takes real time, too.
beforeEach(() => import('@/features/chat/data/chat_photos'))
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const ways = Object.keys(kinds) as Way[]

/** One run: a phone, its two members, and what others see of them. */
class Run {
  readonly service = new Service()
  readonly scene = new Scene(this.service)
  readonly phone = new Phone(this.scene)
  readonly #met = new Set<string>()
  /** What was sent before its member signed out. Nothing of it may come later than others saw it then. */
  readonly #left = new Set<Thing>()
  readonly #seenThen = new Map<string, readonly unknown[]>()

  async start() {
    this.phone.start()
    await pass(100)
    for (const member of Object.values(this.scene.members)) await settled(this.phone.enter(member))
  }

  async meet(step: Way | Fault | keyof typeof events) {
    this.#met.add(step)
    if (step in kinds) void this.phone.send(step as Way)
    else if (step in events) await events[step as keyof typeof events](this)
    else this.service.faults.push(step as Fault)
  }

  /** Everything is well again, and each member looks at the phone. Gives the names of what they find again, unsent. */
  async end(): Promise<ReadonlySet<string>> {
    const { phone, service, scene } = this
    service.faults.length = 0
    service.isThere = true
    phone.isFull = false
    phone.end()
    phone.start()
    await pass(100)
    const back = new Set(phone.returned)
    const members = Object.values(scene.members)
    for (const member of [...members, ...members]) {
      await settled(phone.enter(member))
      await pass(100_000)
      const found = phone.found()
      expect(found).toEqual([...new Set(found)])
      for (const name of found) back.add(name)
    }
    phone.end()
    return back
  }

  async signOut() {
    const by = this.phone.member
    if (!by) return
    const signingOut = this.phone.signOut()
    await settled(signingOut)
    await pass(300)
    const notTakenBack = await signingOut
    if (notTakenBack === undefined) return
    const mayBeSeen = notTakenBack || this.phone.isToldOfRest
    for (const [way, sent] of this.#lists(by)) {
      const seen = kindOf(way).seen(this.scene, by, sent)
      if (!mayBeSeen) expect(seen.filter(each => this.phone.takenBack.has(`${each}`))).toEqual([])
      this.#seenThen.set(by.id + way, seen)
      for (const thing of sent) this.#left.add(thing)
    }
  }

  /** Asks what others see of both members. `back`: what these have found again. */
  check(back: ReadonlySet<string>) {
    const { scene, phone } = this
    const isToldOf = ({ name, way }: Thing) => phone.refused.has(name) && kindOf(way).leaves !== 'nothing'
    if (scene.things.some(isToldOf)) expect(phone.messages).not.toEqual([])
    // On a full phone, what waits may be read only after a new start, and then the clock alone tells its order.
    const hasOrder = !(this.#met.has('the phone is full') && this.#met.has('the clock goes back'))
    for (const by of Object.values(scene.members))
      for (const [way, sent] of this.#lists(by)) {
        const { seen, first, repeals, shown = ({ name }) => name } = kindOf(way)
        const before = this.#seenThen.get(by.id + way) ?? (first === undefined ? [] : [first])
        const all = [...before, ...sent.filter(each => this.#arrives(each, back)).map(shown)]
        if (repeals && sent.some(({ name }) => phone.refused.has(name))) {
          expect([...before, ...sent.map(shown)]).toEqual(expect.arrayContaining([...seen(scene, by, sent)]))
          continue
        }
        const isInOrder = hasOrder && !sent.some(each => phone.sentAgain.has(each))
        const open = new Set<unknown>(sent.filter(each => this.#isOpen(each)).map(shown))
        const sure = (names: readonly unknown[]) => {
          const known = names.filter(each => !open.has(each))
          return isInOrder ? known : known.toSorted()
        }
        expect(sure(seen(scene, by, sent))).toEqual(sure(first === undefined ? all : all.slice(-1)))
      }
  }

  /** What a member has sent, by a way for each list on which others see it: photos stand among messages. */
  #lists(by: Member): (readonly [Way, readonly Thing[]])[] {
    const things = this.scene.things.filter(each => each.by === by)
    const lists = new Map(ways.toReversed().map(way => [kindOf(way).seen, way]))
    return Array.from(
      lists,
      ([seen, way]) => [way, things.filter(each => kindOf(each.way).seen === seen)] as const,
    ).filter(([, sent]) => sent.length > 0)
  }

  #arrives(thing: Thing, back: ReadonlySet<string>) {
    const { name, way, by } = thing
    if (this.#left.has(thing) || this.phone.takenBack.has(name) || back.has(name)) return false
    const { leaves } = kindOf(way)
    // With a login goes whatever stood in its fields.
    const isLost = leaves === 'words' ? this.service.endedLogins.has(by.id) : leaves !== 'thing'
    return !(this.phone.refused.has(name) && isLost)
  }

  /** Whether others may see the thing or not. */
  #isOpen(thing: Thing) {
    // An end is also heard of somebody who has signed out, and what they take back may just be going.
    const isEnd = kindOf(thing.way).leaves === 'nothing'
    const isGoing = isEnd || this.phone.takenBack.has(thing.name)
    if (isGoing && this.#left.has(thing)) return true
    if (this.phone.isToldOfRest && this.phone.takenBack.has(thing.name)) return true
    // An end, and what would come too late in a stream, is not sent again, though nobody knows whether it has arrived.
    return (isEnd || /^live/.test(thing.way)) && this.phone.refused.get(thing.name) === true
  }
}

const events = {
  async 'the page ends'({ phone }) {
    phone.end()
    phone.start()
    await pass(30)
  },
  'the phone is full': ({ phone }) => (phone.isFull = true),
  'the phone has room': ({ phone }) => (phone.isFull = false),
  'another account': ({ phone, scene: { members } }) =>
    settled(phone.enter(phone.member === members.anna ? members.boris : members.anna)),
  'signs out': run => run.signOut(),
  'opens its menu': ({ phone }) => phone.openMenu(),
  'takes it back': ({ phone }) => void phone.takeBack(),
  'changes it': ({ phone }) => void phone.change(),
  'the login ends': ({ phone, service, scene }) => service.endLogin(phone.member ?? scene.members.anna),
  'the line breaks': ({ service }) => (service.isThere = false),
  'the line is back': ({ service }) => (service.isThere = true),
  'the clock goes back': () => vi.setSystemTime(Date.now() - 3_600_000),
  'a while passes': () => pass(3_000),
  'a minute passes': () => pass(60_000),
} satisfies Record<string, (run: Run) => unknown>

/** A run sends in a few ways, for things meet on their way those of their own kind. */
const some = fc.shuffledSubarray(ways, { minLength: 1, maxLength: 4 })
const step = fc.oneof(
  { weight: 4, arbitrary: fc.nat(11) },
  { weight: 2, arbitrary: fc.constantFrom<Fault>('lost before', 'lost after', 'busy', 'refused') },
  { weight: 3, arbitrary: fc.constantFrom(...(Object.keys(events) as (keyof typeof events)[])) },
  { weight: 1, arbitrary: fc.constantFrom<keyof typeof events>('takes it back', 'changes it') },
)
const steps = fc.array(fc.record({ step, pause: fc.nat(120) }), { maxLength: 25, size: 'max' })

test('all that members send reaches others', async () => {
  vi.useFakeTimers()
  const run = new Run()
  await run.start()
  for (const way of ways) await run.meet(way)
  await pass(5_000)
  expect(run.scene.things.map(({ way }) => way).sort()).toEqual(ways.toSorted())
  expect(ways).toEqual(expect.arrayContaining(parcelKinds.map(({ name }) => name)))
  run.check(new Set())
  run.phone.end()
})

test('whatever is sent arrives once and in order, is gone once it is taken back, or its author is told and has it back', async () => {
  await fc.assert(
    fc.asyncProperty(some, steps, async (some, steps) => {
      vi.useRealTimers()
      vi.useFakeTimers()
      const run = new Run()
      await run.start()
      for (const { step, pause } of steps) {
        await run.meet(typeof step === 'number' ? some[step % some.length]! : step)
        await pass(pause)
      }
      run.check(await run.end())
    }),
    { numRuns: 20 },
  )
})
