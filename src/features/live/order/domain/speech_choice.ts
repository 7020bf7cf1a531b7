import type { Json } from '@/core/json'

/** Whose lines the phone reads out to somebody on stage. */
export interface ChatSpeech {
  /** Everybody's. */
  readonly all: boolean
  readonly userIds: readonly string[]
}

export const readChatSpeech = (json: Json): ChatSpeech => ({
  all: json.boolean('all'),
  userIds: json.texts('userIds'),
})
