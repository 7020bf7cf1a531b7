import type { ParcelKind } from '@/core/outbox/parcel'
import { callEndParcels } from '@/features/calls/presentation/call_controller/call_ends'
import { correctionParcels, messageParcels } from '@/features/chat/presentation/chat_parcels'
import { liveGiftParcels } from '@/features/live/presentation/gifts/gift_parcels'
import { streamEndParcels } from '@/features/live/presentation/host/stream_ends'
import { liveLineParcels } from '@/features/live/presentation/live_lines'
import { reportParcels } from '@/features/moderation/presentation/report_parcels'
import { notificationSettingsParcels } from '@/features/notifications/presentation/notification_settings'
import { commentParcels } from '@/features/posts/presentation/comments/comment_parcels'
import { postParcels } from '@/features/posts/presentation/post_parcels'
import { privacyParcels } from '@/features/privacy/presentation/privacy_actions'
import { appearanceParcels } from '@/features/profile/presentation/appearance'
import { avatarParcels } from '@/features/profile/presentation/avatar_parcels'
import { badgeParcels } from '@/features/staff/presentation/badge_parcels'
import { decisionParcels } from '@/features/staff/presentation/decision_parcels'
import { sanctionParcels } from '@/features/staff/presentation/sanction_parcels'
import { highlightParcels } from '@/features/stories/presentation/highlight_parcels'
import { storyParcels } from '@/features/stories/presentation/story_parcels'
import { storyAnswerParcels, storyCommentParcels } from '@/features/stories/presentation/story_words'

/** All that members send. */
export const parcelKinds = [
  messageParcels,
  correctionParcels,
  liveLineParcels,
  callEndParcels,
  liveGiftParcels,
  streamEndParcels,
  postParcels,
  commentParcels,
  storyParcels,
  storyCommentParcels,
  storyAnswerParcels,
  highlightParcels,
  reportParcels,
  avatarParcels,
  appearanceParcels,
  privacyParcels,
  notificationSettingsParcels,
  badgeParcels,
  decisionParcels,
  sanctionParcels,
] as readonly ParcelKind[]
