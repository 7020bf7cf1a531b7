import { type JsonObject, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'

/** What the member's eyes say about a post: the service chooses the next ones by it. */
export interface PostSignal {
  readonly postId: string
  readonly type: 'impression' | 'dwell' | 'videoComplete' | 'notInterested'
  /** How long it was looked at. */
  readonly valueMs?: number
}

export const writePostSignal = ({ postId, type, valueMs }: PostSignal): JsonObject =>
  present({ postId, type: apiName(type), valueMs: valueMs && Math.trunc(valueMs) })
