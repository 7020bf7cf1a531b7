import { hasLetters, loadLetters } from '@/platform/screen/fonts'
import { breakLines } from '@/platform/screen/line_breaks'
import type { Layer, TextLayer } from '../../domain/edit/layers'

/** The letters of a text layer: typed and drawn in the same way. Lengths without a unit are parts of their size. */
export const lettering = {
  family: '"Onest Variable", "Tavo Emoji", system-ui, sans-serif, "Tavo Emoji Signs"',
  weight: 600,
  lineHeight: 1.25,
  paddingX: 0.4,
  paddingY: 0.2,
  radius: 0.35,
  /** In pixels, with the padding: longer lines are broken. Every phone has that much room. */
  longest: 288,
}

export interface Lines {
  readonly lines: readonly { readonly words: string; readonly width: number }[]
  /** The width of the longest line. */
  readonly width: number
}

const fontOf = ({ size }: Pick<TextLayer, 'size'>) => `${lettering.weight} ${size}px ${lettering.family}`

let measuring: OffscreenCanvasRenderingContext2D | undefined
/** Lines by size and words, not by layer: a text that is moved becomes another layer at each step. */
const known = new Map<string, Lines>()
const mostKnown = 100

export function linesOf(layer: TextLayer): Lines {
  const key = `${layer.size} ${layer.words}`
  const made = known.get(key) ?? measure(layer)
  if (known.size > mostKnown) known.clear()
  // Until the font has loaded, lines are measured in another one, and their lengths are wrong.
  if (hasLetters(fontOf(layer), layer.words)) known.set(key, made)
  return made
}

/** Loads missing fonts, and returns whether any were missing: then lines may have another length now. */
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

function measure(layer: TextLayer): Lines {
  measuring ??= new OffscreenCanvas(1, 1).getContext('2d')!
  setLetters(measuring, layer)
  const room = lettering.longest - 2 * lettering.paddingX * layer.size
  const lines = breakLines(layer.words, fontOf(layer), room).map(line => {
    const words = line.trimEnd()
    return { words, width: measuring!.measureText(words).width }
  })
  return { lines, width: Math.max(...lines.map(({ width }) => width)) }
}
