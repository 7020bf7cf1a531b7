import type { UserSummary } from '@/features/people/domain/user_summary'
import type { CallOnStage } from './call_on_stage'
import type { LiveVisibility } from './live_stream'
import type { LiveChatMessage, LiveMute } from './stream_details'

/** What happens in the streams that the member may see, and in the room of one that they have opened. */
export type LiveEvent =
  /** A stream has begun, or the member may watch it from now on. */
  | { readonly kind: 'started'; readonly streamId: string; readonly visibility: LiveVisibility }
  | { readonly kind: 'ended'; readonly streamId: string }
  | { readonly kind: 'chat'; readonly streamId: string; readonly message: LiveChatMessage }
  | { readonly kind: 'chatDeleted'; readonly streamId: string; readonly messageId: string }
  /** What the host or a moderator has decided about the member themself. */
  | { readonly kind: 'moderator'; readonly streamId: string; readonly isModerator: boolean }
  | { readonly kind: 'warned'; readonly streamId: string; readonly note: string | undefined }
  | { readonly kind: 'muted'; readonly streamId: string; readonly mute: LiveMute }
  | { readonly kind: 'unmuted' | 'banned'; readonly streamId: string }
  | {
      readonly kind: 'viewers'
      readonly streamId: string
      readonly viewers: number
      readonly peakViewers: number
    }
  /** The host has switched their microphone. */
  | { readonly kind: 'microphone'; readonly streamId: string; readonly on: boolean }
  | {
      readonly kind: 'title'
      readonly streamId: string
      readonly title: string
      readonly revision: number
    }
  | {
      readonly kind: 'banner'
      readonly streamId: string
      /** Undefined: there is none any more. */
      readonly text: string | undefined
      readonly revision: number
    }
  /** Who is on stage with the host. */
  | { readonly kind: 'guests'; readonly streamId: string; readonly guests: readonly UserSummary[] }
  | {
      readonly kind: 'guestMicrophones'
      readonly streamId: string
      readonly mutedGuestIds: readonly string[]
    }
  | ({ readonly kind: 'invited' } & CallOnStage)
  /** What becomes of the member's own ask, invitation or seat. */
  | { readonly kind: GuestNews; readonly streamId: string }
  /** These go to the host alone: who wants to come on stage, and who has changed their mind or answered. */
  | { readonly kind: 'asked'; readonly streamId: string; readonly user: UserSummary }
  | { readonly kind: 'askDropped' | 'inviteAnswered'; readonly streamId: string; readonly userId: string }

type GuestNews = 'onAir' | 'offAir' | 'declined' | 'inviteDropped'

const aboutMe: readonly LiveEvent['kind'][] = ['moderator', 'warned', 'muted', 'unmuted', 'banned']

/** What hosts, moderators and the staff decide about the member. */
export const isAboutMe = ({ kind }: LiveEvent) => aboutMe.includes(kind)
