/*
 * Checks how the choice of voices deals with slow, overtaken and failed requests. Two tests use
 * `open`, whose service holds every change until `serve` is called, so that the state can be
 * looked at in between. The last one has a service that fails until its line is back.
 */
import { expect, test } from 'vitest'
import { wait } from '@/platform/time/timers'
import { ChatSpeechSetting } from './chat_speech'

async function open() {
  const sent: string[] = []
  let answer: (() => void)[] = []
  const send = (what: string) => {
    sent.push(what)
    return new Promise<void>(done => answer.push(done))
  }
  const setting = new ChatSpeechSetting('s', {
    speech: async () => ({ all: false, userIds: [] }),
    setAllVoiced: (_, all) => send(`all ${all}`),
    setVoiced: (_, id, on) => send(`${id} ${on}`),
  })
  await setting.refresh()
  const serve = async () => {
    // The list is swapped first, so requests that follow from these answers wait for the next
    // `serve`.
    const waiting = answer
    answer = []
    for (const done of waiting) done()
    await wait(0)
  }
  return { setting, sent, serve, all: () => setting.state.value?.all }
}

test('is on when the service says so, and off at once', async () => {
  const { setting, serve, all } = await open()
  void setting.setAll(true)
  await wait(0)
  expect(all()).toBe(false)
  await serve()
  expect(all()).toBe(true)
  void setting.setAll(false)
  expect(all()).toBe(false)
})

test('of quick changes the last one counts, and what lies between is not sent', async () => {
  const { setting, sent, serve, all } = await open()
  void setting.setAll(true)
  await wait(0)
  for (const on of [false, true, false]) void setting.setAll(on)
  void setting.setVoiced('anna', true)
  await wait(0)
  // The first round answers 'all true' and 'anna true', after which 'all false' goes out; the
  // second round answers that.
  await serve()
  await serve()
  expect(sent).toEqual(['all true', 'anna true', 'all false'])
  expect([all(), setting.state.value?.userIds]).toEqual([false, ['anna']])
})

test('what was switched off without a line stays silent, and goes out again', async () => {
  let isLost = true
  const sent: boolean[] = []
  const setting = new ChatSpeechSetting('s', {
    // Until a switch has arrived, the service still says `true`, also at the second reading. The
    // setting stays off because the switch is made again during that reading.
    speech: async () => ({ all: sent.length === 0, userIds: [] }),
    async setAllVoiced(_, all) {
      if (isLost) throw new Error('no line')
      sent.push(all)
    },
    async setVoiced() {},
  })
  await setting.refresh()
  await expect(setting.setAll(false)).rejects.toThrow()
  isLost = false
  await setting.refresh()
  expect([setting.state.value?.all, sent]).toEqual([false, [false]])
})
