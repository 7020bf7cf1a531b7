/*
 * Races the app's own state container against jotai on two jobs: one value that many others are
 * derived from, and many values that live briefly and alone. Each job is written twice as a
 * function that returns the sum its listeners heard. The two go to compare, which times them by
 * turns, demands equal sums and prints how many times as fast the container is.
 */
import { atom, createStore } from 'jotai/vanilla'
import { Controller, controllerProvider, createScope, provider } from '../src/platform/container/container'
import { atLeast } from './kit/budget'

class Value extends Controller<number> {
  set(next: number) {
    this.state = next
  }
}

type Work = () => number

/** Both do the same work in turns. Their best rounds are compared: the rest is the machine's noise. */
function compare(title: string, ours: Work, peers: Work) {
  const sides = [ours, peers].map(work => ({ work, best: Number.POSITIVE_INFINITY, result: 0 }))
  for (let round = 0; round < 40; round++) {
    for (const side of sides) {
      const start = performance.now()
      side.result = side.work()
      side.best = Math.min(side.best, performance.now() - start)
    }
  }
  const [our, peer] = sides
  // Unequal sums mean that one side missed a notice or had one too many, and then the times say
  // nothing.
  if (our!.result !== peer!.result) throw new Error(`${title}: ${our!.result} is not ${peer!.result}`)
  // The peer's time stands on top: 12 ms against 6 ms gives 2.0, and anything under 1 means that
  // jotai was faster.
  const speed = peer!.best / our!.best
  console.log(`container, ${title}: ${speed.toFixed(1)} times as fast as jotai   budget ${atLeast(1, speed)}`)
}

function oneReadByMany(readers: number, changes: number) {
  const source = controllerProvider('source', () => new Value(0))
  const scope = createScope()
  let heard = 0
  for (let index = 0; index < readers; index++)
    scope.listen(
      provider('reader', ref => ref.watch(source) + index),
      value => (heard += value),
    )
  const { controller } = source
  const ours = () => {
    // The listeners outlive the rounds, so the sum starts afresh in each. With 2000 readers and 20
    // changes it comes to 40,400,000.
    heard = 0
    // A round ends on the highest value and the next begins at 1, so each set is a real change as
    // long as there are at least two.
    for (let change = 1; change <= changes; change++) scope.read(controller).set(change)
    return heard
  }

  const sourceAtom = atom(0)
  const store = createStore()
  let peerHeard = 0
  for (let index = 0; index < readers; index++) {
    const reader = atom(get => get(sourceAtom) + index)
    store.sub(reader, () => (peerHeard += store.get(reader)))
  }
  const peers = () => {
    peerHeard = 0
    for (let change = 1; change <= changes; change++) store.set(sourceAtom, change)
    return peerHeard
  }
  compare(`one value read by ${readers.toLocaleString('en')} others`, ours, peers)
}

/** Many values that are made, listened to, changed and let go. */
function manySeparate(values: number) {
  // The scope is made and disposed of inside the timed work, since setting up and letting go are
  // part of what is measured here.
  const ours = () => {
    const scope = createScope()
    let heard = 0
    const ends: (() => void)[] = []
    for (let index = 0; index < values; index++) {
      const value = controllerProvider('value', () => new Value(index))
      ends.push(scope.listen(value, now => (heard += now)))
      // One more than the first value, so each listener hears one change: 20,000 values add up to
      // 200,010,000. A notice of the first value would break the match with jotai.
      scope.read(value.controller).set(index + 1)
    }
    for (const end of ends) end()
    scope.dispose()
    return heard
  }
  const peers = () => {
    const store = createStore()
    let heard = 0
    const ends: (() => void)[] = []
    for (let index = 0; index < values; index++) {
      const value = atom(index)
      ends.push(store.sub(value, () => (heard += store.get(value))))
      store.set(value, index + 1)
    }
    for (const end of ends) end()
    return heard
  }
  compare(`${values.toLocaleString('en')} separate values`, ours, peers)
}

oneReadByMany(2000, 20)
manySeparate(20_000)
