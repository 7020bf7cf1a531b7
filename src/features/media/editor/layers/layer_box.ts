import type { CSSProperties } from 'react'
import { type Affine, growthOf, turnOf } from '../../domain/edit/affine'
import { type Layer, placeIn } from '../../domain/edit/layers'
import { sizeOf } from './layer_painter'

/** The style of an element that lies over a layer, placed from the upper left corner of the canvas. */
export function boxOf(layer: Layer, view: Affine): CSSProperties {
  const place = placeIn(view, layer)
  const { width, height } = sizeOf(layer)
  return {
    width: width * growthOf(place),
    height: height * growthOf(place),
    transform: `translate(${place[4]}px, ${place[5]}px) rotate(${turnOf(place)}deg) translate(-50%, -50%)`,
  }
}
