/*
 * Checks long, slept-through, set-back and late waits on fake timers. The stubbed `document` must
 * stand before the import, since the module looks for one only as it loads. It stays visible
 * throughout, so a bare `visibilitychange` counts as a return to the front.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const day = 24 * 60 * 60 * 1000
const page = Object.assign(new EventTarget(), { visibilityState: 'visible' })
vi.stubGlobal('document', page)
const { after, afterHearing, wait } = await import('./timers')

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('a wait longer than the browser can count ends on its day', async () => {
  let done = false
  void wait(60 * day).then(() => {
    done = true
  })
  // 5,184,000,000 ms exceed the 2,147,483,647 one timer can take, so the wait is armed three
  // times, at last for 889,032,706.
  await vi.advanceTimersByTimeAsync(60 * day - 1)
  expect(done).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect(done).toBe(true)
})

test('what fell due while the phone slept runs on the return to the front, the rest in its time', () => {
  const ran: string[] = []
  after(10_000, () => {
    ran.push('short')
    cancelOther()
  })
  const cancelOther = after(10_000, () => ran.push('cancelled by the first'))
  after(60_000, () => ran.push('long'))
  after(10_000, () => ran.push('cancelled'))()

  vi.setSystemTime(Date.now() + 50_000) // timers stood still meanwhile
  // Only the calendar clock has jumped: the waits of 10 s are overdue, that of 60 s has 10 s left
  // and is armed anew.
  page.dispatchEvent(new Event('visibilitychange'))
  expect(ran).toEqual(['short'])
  vi.advanceTimersByTime(9_999)
  expect(ran).toEqual(['short'])
  vi.advanceTimersByTime(1)
  expect(ran).toEqual(['short', 'long'])
  vi.advanceTimersByTime(day)
  expect(ran).toEqual(['short', 'long'])
})

test('a clock that is put back does not stretch a wait', () => {
  let ran = false
  after(5_000, () => {
    ran = true
  })
  vi.setSystemTime(Date.now() - day)
  vi.advanceTimersByTime(5_000)
  expect(ran).toBe(true)
})

test('what waits for fingers happens, too, while a page is so busy that all its timers are late', async () => {
  const now = performance.now.bind(performance)
  const late = vi.spyOn(performance, 'now').mockImplementation(() => 5 * now())
  const run = vi.fn()
  // Each 100 ms of listening looks like 500 here, which is late every time; the third attempt runs
  // at 700 ms all the same.
  afterHearing(500, run)
  await vi.advanceTimersByTimeAsync(2_000)
  expect(run).toHaveBeenCalledOnce()
  late.mockRestore()
})
