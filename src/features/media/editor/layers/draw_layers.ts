import type { Size } from '@/platform/photos/photo_edit'
import { viewOf } from '../../domain/edit/layers'
import type { Look } from '../../domain/edit/look'
import { paintLayers } from './layer_painter'
import { loadLettersOf } from './layer_text'

/** The texts and drawings alone, as large as what they will lie on. `picture`: the size of the whole. */
export async function drawLayers({ layers, frame }: Look, picture: Size, size: Size) {
  if (layers.length === 0) return undefined
  await loadLettersOf(layers)
  const sheet = new OffscreenCanvas(size.width, size.height)
  paintLayers(sheet.getContext('2d')!, layers, viewOf(frame, picture, size))
  return sheet.transferToImageBitmap()
}
