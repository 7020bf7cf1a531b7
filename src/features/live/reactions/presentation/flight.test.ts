/*
 * Checks the room and the path of flying reactions on a fake clock, so that positions can be
 * compared exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Flight } from './flight'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Own reactions are hearts and those of others fires, so each count reads as own first, then
 * others.
 */
function sky() {
  const flight = new Flight(false)
  const add = (isOwn: boolean, times = 1, later = 0) => {
    for (let i = 0; i < times; i++)
      flight.add({ reaction: isOwn ? 'heart' : 'fire', isOwn, startsAt: performance.now() + later })
  }
  const count = () => {
    const seen = flight.look(96, 400).map(({ reaction }) => reaction)
    return [seen.filter(each => each === 'heart').length, seen.filter(each => each === 'fire').length]
  }
  return { flight, add, count }
}

test('the own always find room, those of others only as long as there is some', () => {
  const { add, count } = sky()
  add(false, 70)
  expect(count()).toEqual([0, 64])
  // Of 96 places, others fill at most 64 here. Forty own leave 56 for them, and with 120 own none
  // is left.
  add(true, 40)
  expect(count()).toEqual([40, 56])
  add(false, 5)
  expect(count()).toEqual([40, 56])
  add(true, 80)
  expect(count()).toEqual([96, 0])
})

test('each rises to the top while it comes and goes, and leaves nothing', () => {
  const { flight, add } = sky()
  add(false, 1, 800)
  expect([flight.look(96, 430), flight.isEmpty]).toEqual([[], false])
  // The waits add up: after the delay of 800 the ages are 0, 130, 390, 1430, 2210 and 2599. At 130
  // of 2600 milliseconds it has risen 20 of 400, from 415 to 395.
  const seen = [800, 130, 260, 1_040, 780, 389].map(wait => {
    vi.advanceTimersByTime(wait)
    return flight
      .look(96, 430)
      .map(({ y, scale, opacity }) => [y, scale, opacity].map(each => +each.toFixed(2)))[0]
  })
  expect(seen).toEqual([
    [415, 0.6, 0],
    [395, 0.73, 0.5],
    [355, 1, 1],
    [195, 1, 1],
    [75, 1, 0.5],
    [15.15, 1, 0],
  ])
  vi.advanceTimersByTime(1)
  expect([flight.look(96, 430), flight.isEmpty]).toEqual([[], true])
})
