import { isSameLook, type Look, plainLook } from './look'

interface Step {
  readonly look: Look
  /** What was changed. The next change of the same thing takes its place. */
  readonly about?: string | undefined
}

/** Every state that the member can go back to, and again forward. It can be written as JSON. */
export interface History {
  readonly steps: readonly Step[]
  readonly position: number
}

const mostSteps = 1000

export const noHistory: History = { steps: [{ look: plainLook }], position: 0 }

export const stepOf = ({ steps, position }: History) => steps[position]!

/** Adds a step. Those that were taken back before can't be had again. */
export function addStep({ steps, position }: History, look: Look, about?: string): History {
  const before = steps.slice(0, position + 1)
  if (about !== undefined && before.at(-1)!.about === about) before.pop()
  // Whoever tries something and puts it back has made no step.
  const isNew = !isSameLook(before.at(-1)!.look, look)
  const all = (isNew ? [...before, { look, about }] : before).slice(-mostSteps - 1)
  return { steps: all, position: all.length - 1 }
}

/** Ends what the last change was about: the next one of the same kind is another step. */
export function closeStep({ steps, position }: History): History {
  return { steps: steps.map((step, i) => (i === position ? { look: step.look } : step)), position }
}

export const moved = (history: History, by: number): History | undefined => {
  const position = history.position + by
  return history.steps[position] && { ...history, position }
}
