import { createHash } from 'node:crypto'
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { type Fault, nameOf, Phone, pass, Service, settled, type Way, ways } from './testing'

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

const events = {
  'the page ends': async phone => {
    phone.end()
    phone.start()
    await pass(30)
  },
  'the phone is full': phone => (phone.isFull = true),
  'the phone has room': phone => (phone.isFull = false),
  'another account': phone => settled(phone.enter(phone.account === 'anna' ? 'boris' : 'anna')),
  'signs out': phone => phone.signOut(),
  'takes it back': phone => void phone.takeBack(),
  'the login ends': ({ account }, service) => service.endLogin(account ?? 'anna'),
  'the line breaks': (_, service) => (service.isThere = false),
  'the line is back': (_, service) => (service.isThere = true),
  'the clock goes back': () => vi.setSystemTime(Date.now() - 3_600_000),
  'a while passes': () => pass(3_000),
} satisfies Record<string, (phone: Phone, service: Service) => unknown>

const step = fc.oneof(
  { weight: 4, arbitrary: fc.constantFrom(...(Object.keys(ways) as Way[])) },
  { weight: 2, arbitrary: fc.constantFrom<Fault>('lost before', 'lost after', 'busy', 'refused') },
  { weight: 3, arbitrary: fc.constantFrom(...(Object.keys(events) as (keyof typeof events)[])) },
)

/** What shares a line arrives in the order of the taps. Each decision and each sanction here has a line of its own. */
const lineOf = (name: string) =>
  /^(decision|sanction)/.test(name) ? name : name.replace(/ \d+$/, '').replace(/photo|correction/, 'message')

test('whatever is sent arrives once and in order, is gone once it is taken back, or its author is told and has it back', async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(fc.record({ step, pause: fc.nat(120) }), { maxLength: 25 }), async steps => {
      vi.useRealTimers()
      vi.useFakeTimers()
      const service = new Service()
      const phone = new Phone(service)
      phone.start()
      await pass(100)
      await settled(phone.enter('boris'))
      await settled(phone.enter('anna'))
      for (const { step, pause } of steps) {
        if (step in ways) void phone.send(step as Way)
        else if (step in events) await events[step as keyof typeof events](phone, service)
        else service.faults.push(step as Fault)
        await pass(pause)
      }
      service.faults.length = 0
      service.isThere = true
      phone.isFull = false
      phone.end()
      phone.start()
      await pass(100)
      const back = new Set(phone.returned)
      for (const account of ['anna', 'boris', 'anna', 'boris']) {
        await settled(phone.enter(account))
        await pass(100_000)
        const found = [...phone.words(), ...phone.refused().map(nameOf)]
        expect(found).toEqual([...new Set(found)])
        for (const name of found) back.add(name)
      }
      phone.end()

      const { made, refused, endedLogins } = service
      for (const { by, way, name } of phone.sent) {
        const times = made.filter(each => each.name === name && each.by === by).length
        // After its author has signed out, nobody is there to see that it is taken back.
        if (phone.takenBack.has(name)) {
          if (!phone.forgotten.has(name)) expect(`${service.timesThere(name)} × ${name}`).toBe(`0 × ${name}`)
          continue
        }
        expect(service.timesThere(name)).toBe(times)
        const wasTold = phone.messages.length > 0
        // A photo of oneself has no words, and with a login goes whatever stood in its fields.
        const isGone = wasTold && (/avatar|highlight/.test(way) || (refused.has(name) && endedLogins.has(by)))
        const expected = phone.forgotten.get(name) ?? (back.has(name) || (isGone && times === 0) ? 0 : 1)
        expect(`${times} × ${name}`).toBe(`${expected} × ${name}`)
      }
      const arrived = made.map(({ name }) => name)
      for (const line of new Set(arrived.map(lineOf))) {
        const sent = phone.sent.map(({ name }) => name).filter(name => arrived.includes(name))
        expect(arrived.filter(name => lineOf(name) === line)).toEqual(
          sent.filter(name => lineOf(name) === line),
        )
      }
    }),
    { numRuns: Number(process.env.ROUNDS ?? 100) },
  )
}, 600_000)
