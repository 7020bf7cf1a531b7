/*
 * Reads a voice note from JSON on top of the fields of `readMediaAccess`. A waveform is taken over
 * only as an array of nothing but integers; an empty one passes, since `every` holds for it.
 */
import { type Json, present } from '@/core/json'
import { type MediaAccess, readMediaAccess } from './media_access'

/** A voice note. */
export interface AudioAttachment extends MediaAccess {
  readonly kind: 'audio'
  readonly durationMs: number
  /** How loud it is along its way, from 0 to 255. */
  readonly waveform?: readonly number[]
}

export const readAudioAttachment = (json: Json): AudioAttachment =>
  present({
    kind: 'audio' as const,
    ...readMediaAccess(json),
    durationMs: json.integer('durationMs'),
    waveform: json.optional.value('waveform', 'list of integers', value =>
      Array.isArray(value) && value.every(Number.isInteger) ? (value as number[]) : undefined,
    ),
  })
