import { sameMembers } from '@/platform/container/same_members'
import { type ColourMatrix, inTurn } from './colour_matrix'
import { type FilterName, filterMatrix } from './filters'
import { type Frame, wholeFrame } from './frame'
import type { Layer } from './layers'
import { type Tuning, tuningMatrices } from './tuning'

/** All that a member has made of a picture, in numbers and words, without the picture itself. */
export interface Look {
  readonly frame: Frame
  readonly filter: FilterName | undefined
  readonly tuning: Tuning
  /** The topmost is the last one. */
  readonly layers: readonly Layer[]
}

export const plainLook: Look = { frame: wholeFrame, filter: undefined, tuning: {}, layers: [] }

export const isSameLook = (a: Look, b: Look) =>
  sameMembers(a.frame, b.frame) &&
  a.filter === b.filter &&
  sameMembers(a.tuning, b.tuning) &&
  sameMembers(a.layers, b.layers)

/** The filter first, the sliders after it. Absent when all colours stay. */
export function coloursOf({ filter, tuning }: Pick<Look, 'filter' | 'tuning'>): ColourMatrix | undefined {
  const matrices = [...(filter ? [filterMatrix(filter)] : []), ...tuningMatrices(tuning)]
  return matrices.length > 0 ? inTurn(matrices) : undefined
}
