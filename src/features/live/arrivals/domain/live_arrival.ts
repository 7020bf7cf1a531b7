import { FormatError, type Json } from '@/core/json'
import { type LiveArrivalEffect, liveArrivalEffects } from '@/features/people/domain/live_arrival_effect'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

/** Somebody has come to a stream. */
export interface LiveArrival {
  readonly streamId: string
  readonly user: UserSummary
  /** With Tavo+: the way that the member has chosen. */
  readonly effect?: LiveArrivalEffect
}

export const readLiveArrival =
  (isPremium: boolean) =>
  (json: Json): LiveArrival => {
    const user = json.object('user', readUserSummary)
    if (user.hasTavoPlus !== isPremium) throw new FormatError('Invalid live arrival status')
    return {
      streamId: json.text('streamId'),
      user,
      ...(isPremium && { effect: json.enum('effect', liveArrivalEffects) }),
    }
  }

/** In milliseconds: `way` to come in, and again to go out, and `stay` between the two. */
export const arrivalTimes = {
  plain: { way: 320, stay: 1_500 },
  premium: { way: 450, stay: 4_000 },
} as const

export const timesOf = ({ effect }: Pick<LiveArrival, 'effect'>) => arrivalTimes[effect ? 'premium' : 'plain']
