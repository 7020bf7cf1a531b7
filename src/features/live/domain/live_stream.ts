import { type Json, present } from '@/core/json'
import { type ImageAttachment, readImageAttachment } from '@/features/media/domain/visual_media'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

export const liveStatuses = ['created', 'live', 'ended'] as const
export const liveVisibilities = ['public', 'inviteOnly'] as const

export type LiveVisibility = (typeof liveVisibilities)[number]

export interface LiveStream {
  readonly id: string
  readonly host: UserSummary
  /** On stage with the host. */
  readonly guests: readonly UserSummary[]
  readonly title: string
  readonly titleRevision: number
  /** The latest picture of the host's camera. */
  readonly preview?: ImageAttachment
  readonly previewRevision: number
  readonly previewUpdatedAt?: Date
  readonly visibility: LiveVisibility
  readonly banner?: string
  readonly bannerRevision: number
  readonly status: (typeof liveStatuses)[number]
  readonly viewers: number
  readonly peakViewers: number
  readonly giftLevel: number
  readonly createdAt: Date
  readonly startedAt?: Date
  readonly endedAt?: Date
}

export function readLiveStream(json: Json): LiveStream {
  return present({
    id: json.text('id'),
    host: json.object('host', readUserSummary),
    guests: json.list('guests', readUserSummary),
    title: json.text('title'),
    titleRevision: json.integer('titleRevision'),
    preview: json.optional.object('preview', readImageAttachment),
    previewRevision: json.integer('previewRevision'),
    previewUpdatedAt: json.optional.time('previewUpdatedAt'),
    visibility: json.enum('visibility', liveVisibilities),
    banner: json.optional.text('banner'),
    bannerRevision: json.integer('bannerRevision'),
    status: json.enum('status', liveStatuses),
    viewers: json.integer('viewers'),
    peakViewers: json.integer('peakViewers'),
    giftLevel: json.optional.integer('giftLevel') ?? 0,
    createdAt: json.time('createdAt'),
    startedAt: json.optional.time('startedAt'),
    endedAt: json.optional.time('endedAt'),
  })
}
