/*
 * Turns the positions of the sliders into colour matrices. Only sliders away from their middle are
 * kept in a `Tuning`, and only those yield a matrix, so an untouched picture gets an empty list.
 */
import {
  brightness,
  type ColourMatrix,
  contrast,
  depth,
  exposure,
  hue,
  saturation,
  scale,
} from './colour_matrix'

/** What each slider does, from −1 to 1; in its middle nothing. They follow one another in this order. */
const sliders = {
  brightness: value => brightness(0.22 * value),
  // The halves differ in strength but meet at 1: the factor runs from 0.5 through 1 to 1.6.
  contrast: value => contrast(value > 0 ? 1 + 0.6 * value : 1 + 0.5 * value),
  saturation: value => saturation(value > 0 ? 1 + 0.9 * value : 1 + value),
  // As a power of two, opposite positions are reciprocal: about 1.74 at 1 and 0.57 at −1.
  exposure: value => exposure(2 ** (0.8 * value)),
  hue: value => hue(60 * value),
  temperature: value => scale([1 + 0.2 * value, 1 + 0.03 * value, 1 - 0.28 * value]),
  fade: value => depth(1 - (value > 0 ? 0.45 : 0.3) * value),
  tint: value => scale([1 + 0.08 * value, 1 - 0.13 * value, 1 + 0.08 * value]),
} satisfies Record<string, (value: number) => ColourMatrix>

export type Slider = keyof typeof sliders

export const sliderNames = Object.keys(sliders) as readonly Slider[]

/** A slider in its middle has no value. */
export type Tuning = { readonly [slider in Slider]?: number }

/**
 * Zero removes the key, so a slider that was put back equals one never moved.
 */
export function tuned(tuning: Tuning, slider: Slider, value: number): Tuning {
  const { [slider]: _, ...others } = tuning
  return value === 0 ? others : { ...others, [slider]: value }
}

/**
 * Walks the fixed order of `sliders`, not the order in which the member moved them.
 */
export const tuningMatrices = (tuning: Tuning): readonly ColourMatrix[] =>
  sliderNames.flatMap(name => (tuning[name] ? [sliders[name](tuning[name])] : []))
