import { apply, growthOf, heldBy, turnOf } from '@/features/media/domain/edit/affine'
import { afterHearing } from '@/platform/time/timers'
import { followHands, foundAt, type Held } from '@/platform/touch/hands'
import { carriedWords } from '../domain/canvas_place'
import type { CanvasLayer, CanvasWords } from '../domain/canvas_words'

interface Hold {
  readonly layer: CanvasLayer
  readonly box: HTMLElement
  /** The words when these fingers took them, and where the fingers were. */
  readonly words: CanvasWords
  readonly from: Held
  readonly now: CanvasWords
}

interface Hands {
  /** What may be moved. */
  readonly layers: readonly CanvasLayer[]
  readonly selectedId: string | undefined
  readonly carry: (layer: CanvasLayer, now: CanvasWords) => void
  /** `now` is undefined when the movement was broken off. */
  readonly drop: (layer: CanvasLayer, now: CanvasWords | undefined) => void
}

/** In pixels of the page. */
const step = 5
/** In milliseconds: whoever presses no key for so long has found the place. */
const pause = 600
const ways: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-step, 0],
  ArrowRight: [step, 0],
  ArrowUp: [0, -step],
  ArrowDown: [0, step],
}

/** Lets fingers move, turn and scale the words of a plane, and keys move them. Returns what ends that. */
export function followWords(area: HTMLElement, getHands: () => Hands) {
  const stops = [followFingers(area, getHands), followKeys(area, getHands)]
  return () => {
    for (const stop of stops) stop()
  }
}

function followKeys(area: HTMLElement, getHands: () => Hands) {
  let held: { readonly layer: CanvasLayer; readonly now: CanvasWords } | undefined
  let wait = () => {}
  const press = (event: KeyboardEvent) => {
    const [way, box] = [ways[event.key], event.target as HTMLElement]
    const layer = held?.layer ?? getHands().layers.find(({ id }) => id === box.dataset.layer)
    if (!way || !layer) return
    event.preventDefault()
    wait()
    const width = (box.offsetParent as HTMLElement).clientWidth
    const now = carriedWords(held?.now ?? layer.content, box.offsetHeight / box.offsetWidth, {
      by: { x: way[0] / width, y: way[1] / width },
      growth: 1,
      turn: 0,
    })
    held = { layer, now }
    getHands().carry(layer, now)
  }
  // The service hears of the whole way, not of each step: while it takes one, the words can't be moved.
  const letGo = () => {
    wait()
    if (held) getHands().drop(held.layer, held.now)
    held = undefined
  }
  const rest = () => {
    wait()
    wait = afterHearing(pause, letGo)
  }
  const listening = new AbortController()
  const { signal } = listening
  area.addEventListener('keydown', press, { signal })
  area.addEventListener('keyup', rest, { signal })
  area.addEventListener('focusout', letGo, { signal })
  return () => {
    listening.abort()
    letGo()
  }
}

function followFingers(area: HTMLElement, getHands: () => Hands) {
  let hold: Hold | undefined
  return followHands(area, {
    take: from => {
      hold = hold ? { ...hold, words: hold.now, from } : takeFrom(area, getHands(), from)
      if (hold) getHands().carry(hold.layer, hold.now)
    },
    carry: to => {
      // Somebody may have removed the words.
      if (!hold?.box.isConnected) return
      const { box, words, from, layer } = hold
      const change = heldBy(from, to)
      const [start, end] = [middleOf(from), apply(change, middleOf(from))]
      const width = (box.offsetParent as HTMLElement).clientWidth
      const now = carriedWords(words, box.offsetHeight / box.offsetWidth, {
        by: { x: (end.x - start.x) / width, y: (end.y - start.y) / width },
        growth: growthOf(change),
        turn: (turnOf(change) * Math.PI) / 180,
      })
      hold = { ...hold, now }
      getHands().carry(layer, now)
    },
    drop: isMeant => {
      if (hold) getHands().drop(hold.layer, isMeant ? hold.now : undefined)
      hold = undefined
    },
  })
}

const middleOf = ([a, b = a]: Held) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** Two fingers mean what is between them or, wherever they are, what is selected. */
function takeFrom(area: HTMLElement, { layers, selectedId }: Hands, from: Held): Hold | undefined {
  const boxOf = (id: string) => area.querySelector<HTMLElement>(`[data-layer="${id}"]`)
  const under = foundAt(area, middleOf(from)).map(each => (each as HTMLElement).dataset.layer)
  const id = under.find(each => layers.some(layer => layer.id === each)) ?? (from[1] && selectedId)
  const layer = layers.find(each => each.id === id)
  const box = layer && boxOf(layer.id)
  return box ? { layer, box, words: layer.content, from, now: layer.content } : undefined
}
