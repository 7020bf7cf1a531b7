import type { Json } from '@/core/json'

export const contactChoices = ['everyone', 'following', 'nobody'] as const

/** Whose messages or calls a member takes: 'following' is whom the member follows. */
export type ContactFrom = (typeof contactChoices)[number]

export interface MyPrivacy {
  readonly isPrivate: boolean
  /** Others see when the member is online, and the member sees it of them. */
  readonly showActivity: boolean
  readonly callsFrom: ContactFrom
  readonly messagesFrom: ContactFrom
}

/** From the member's own record. */
export function readMyPrivacy(json: Json): MyPrivacy {
  return {
    isPrivate: json.boolean('isPrivate'),
    showActivity: json.boolean('showActivity'),
    callsFrom: json.enum('callsFrom', contactChoices),
    messagesFrom: json.enum('messagesFrom', contactChoices),
  }
}
