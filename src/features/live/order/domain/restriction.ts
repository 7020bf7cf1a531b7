import { type Json, present } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

/** For how many minutes somebody may be kept from writing; null to the end of the stream. */
export const muteLengths = [1, 10, 60, null] as const
export type MuteLength = (typeof muteLengths)[number]

/** How long the note that a host gets from the staff may be. */
export const longestWarning = 200

const kinds = ['mute', 'ban'] as const

/** What a member may not do in a stream. */
export interface LiveRestriction {
  readonly user: UserSummary
  readonly kind: (typeof kinds)[number]
  /** How far a ban reaches: this stream, or all streams of its host. */
  readonly scope?: 'stream' | 'host'
  /** Absent when the restriction has no end. */
  readonly until?: Date
}

export const readLiveRestriction = (json: Json): LiveRestriction => {
  const kind = json.enum('kind', kinds)
  const scope = json.optional.text('scope') === 'stream' ? ('stream' as const) : ('host' as const)
  return present({
    user: json.object('user', readUserSummary),
    kind,
    scope: kind === 'ban' ? scope : undefined,
    until: json.optional.time('until'),
  })
}

/** Somebody in the audience, and what they have done there. */
export interface LiveViewer {
  readonly user: UserSummary
  readonly messages: number
  readonly reactions: number
}
