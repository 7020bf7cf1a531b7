import type { Size } from '@/platform/photos/photo_edit'
import { viewOf } from '../../domain/edit/layers'
import type { Look } from '../../domain/edit/look'
import { paintLayers } from './layer_painter'
import { loadLettersOf } from './layer_text'

/** The texts and drawings alone, as large as what they will lie on. `picture`: the size of the whole. */
export async function drawLayers({ layers, frame }: Look, picture: Size, size: Size) {
  if (layers.length === 0) return undefined
  await loadLettersOf(layers)
  const paper = new OffscreenCanvas(size.width, size.height)
  // In plain memory: the phone may take its graphics away before they are needed.
  paintLayers(paper.getContext('2d', { willReadFrequently: true })!, layers, viewOf(frame, picture, size))
  return paper.transferToImageBitmap()
}
