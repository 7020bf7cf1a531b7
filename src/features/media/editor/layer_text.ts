import { hasLetters, loadLetters } from '@/platform/fonts'
import type { Layer, TextLayer } from '../domain/edit/layers'

/** The letters of a text layer: as they are typed, so they are drawn. Lengths without a name are parts of their size. */
export const lettering = {
  family: '"Onest Variable", "Tavo Emoji", system-ui, sans-serif, "Tavo Emoji Signs"',
  weight: 600,
  lineHeight: 1.25,
  paddingX: 0.4,
  paddingY: 0.2,
  radius: 0.35,
  /** In pixels: longer lines are broken. */
  longest: 280,
}

export interface Lines {
  readonly lines: readonly { readonly words: string; readonly width: number }[]
  /** Of the longest. */
  readonly width: number
}

const fontOf = ({ size }: Pick<TextLayer, 'size'>) => `${lettering.weight} ${size}px ${lettering.family}`

let measuring: OffscreenCanvasRenderingContext2D | undefined
const known = new WeakMap<TextLayer, Lines>()

export function linesOf(layer: TextLayer): Lines {
  const made = known.get(layer) ?? breakLines(layer)
  // With another face, lines are as long as they will not be.
  if (hasLetters(fontOf(layer), layer.words)) known.set(layer, made)
  return made
}

/** Tells whether there are letters now that were not there before: lines may have another length. */
export async function loadLettersOf(layers: readonly Layer[]) {
  const missing = layers.filter(
    layer => layer.kind === 'text' && !hasLetters(fontOf(layer), layer.words),
  ) as readonly TextLayer[]
  await Promise.all(missing.map(layer => loadLetters(fontOf(layer), layer.words)))
  return missing.length > 0
}

export function setLetters(
  context: Pick<OffscreenCanvasRenderingContext2D, 'font' | 'textBaseline'>,
  layer: TextLayer,
) {
  context.font = fontOf(layer)
  context.textBaseline = 'middle'
}

function breakLines(layer: TextLayer): Lines {
  measuring ??= new OffscreenCanvas(1, 1).getContext('2d')!
  setLetters(measuring, layer)
  const lengthOf = (text: string) => measuring!.measureText(text.trimEnd()).width
  const lines = layer.words.split('\n').flatMap(line => {
    const done: string[] = []
    let current = ''
    for (const word of line.split(/(?<=\s)/)) {
      for (const piece of lengthOf(word) > lettering.longest ? lettersOf(word) : [word]) {
        if (current && lengthOf(current + piece) > lettering.longest) {
          done.push(current)
          current = ''
        }
        current += piece
      }
    }
    return [...done, current]
  })
  const measured = lines.map(words => ({ words: words.trimEnd(), width: lengthOf(words) }))
  return { lines: measured, width: Math.max(...measured.map(({ width }) => width)) }
}

/** What people take for one letter: an emoji may be many signs. */
const lettersOf = (word: string) => Array.from(new Intl.Segmenter().segment(word), ({ segment }) => segment)
