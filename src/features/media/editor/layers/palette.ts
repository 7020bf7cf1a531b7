import type { TextLayer } from '../../domain/edit/layers'

export const palette = [
  '#ffffff',
  '#000000',
  '#d2aa6e',
  '#e5243b',
  '#ff7a1a',
  '#ffd21f',
  '#2bb673',
  '#12b5c9',
  '#2f6bff',
  '#8a4dff',
  '#ff5fa8',
]

const isLight = (colour: string) => {
  const [r, g, b] = [1, 3, 5].map(at => Number.parseInt(colour.slice(at, at + 2), 16)) as [
    number,
    number,
    number,
  ]
  return 0.299 * r + 0.587 * g + 0.114 * b > 150
}

export const groundOf = (colour: string, ground: 'full' | 'pale') =>
  ground === 'full' ? colour : isLight(colour) ? 'rgb(0 0 0 / 0.55)' : 'rgb(255 255 255 / 0.75)'

/** The colour of the letters: the chosen one or, where that is their ground, what can be read on it. */
export const lettersOn = (colour: string, ground: TextLayer['ground']) =>
  ground !== 'full' ? colour : isLight(colour) ? '#000000' : '#ffffff'
