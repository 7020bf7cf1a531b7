import { FormatError, type Json } from '@/core/json'

/** Words on the picture of a stream. Lengths are shares of the plane's width, the angle is in radians. */
export interface CanvasWords {
  readonly text: string
  /** "#RRGGBB" */
  readonly color: string
  /** The words stand on a dark plate. */
  readonly background: boolean
  readonly fontSize: number
  /** The share of the free room that lies before the words: 0 at the left or upper edge, 1 at the other. */
  readonly x: number
  readonly y: number
  readonly width: number
  readonly rotation: number
}

export interface CanvasLayer {
  readonly id: string
  readonly ownerId: string
  readonly revision: number
  readonly content: CanvasWords
}

export interface LiveCanvas {
  readonly streamId: string
  readonly revision: number
  /** The lowest first. */
  readonly elements: readonly CanvasLayer[]
}

/** As far as words may go: the service takes no others. */
export const canvasRanges = {
  x: [0, 1],
  y: [0, 1],
  width: [0.1, 0.9],
  rotation: [-Math.PI, Math.PI],
  fontSize: [0.025, 0.15],
} as const

export function readLiveCanvas(json: Json): LiveCanvas {
  return {
    streamId: json.text('streamId'),
    revision: json.integer('revision'),
    elements: json.wholeList('elements', layer => ({
      id: layer.text('id'),
      ownerId: layer.text('ownerId'),
      revision: layer.integer('revision'),
      content: layer.object('content', readWords),
    })),
  }
}

export const readCanvasOf = (streamId: string) => (json: Json) => {
  const canvas = readLiveCanvas(json)
  if (canvas.streamId !== streamId) throw new FormatError('Wrong live canvas')
  return canvas
}

function readWords(json: Json): CanvasWords {
  json.enum('kind', ['text'])
  const within = (key: keyof typeof canvasRanges) => {
    const [least, most] = canvasRanges[key]
    return json.value(key, `number from ${least} to ${most}`, value =>
      typeof value === 'number' && value >= least && value <= most ? value : undefined,
    )
  }
  return {
    text: json.text('text'),
    color: json.value('color', 'colour', value =>
      typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value) ? value : undefined,
    ),
    background: json.boolean('background'),
    fontSize: within('fontSize'),
    x: within('x'),
    y: within('y'),
    width: within('width'),
    rotation: within('rotation'),
  }
}

export const writeWords = (words: CanvasWords) => ({ kind: 'TEXT', ...words })

/** The newer of the two, whichever has come first. */
export const newerCanvas = (held: LiveCanvas | undefined, other: LiveCanvas) =>
  held && held.revision > other.revision ? held : other
