import type { ParcelKind } from '@/core/outbox/parcel'
import { callEndParcels } from '@/features/calls/presentation/call_controller/call_ends'
import { correctionParcels, messageParcels } from '@/features/chat/presentation/writing/chat_parcels'
import { liveLineParcels } from '@/features/live/chat/presentation/live_lines'
import { liveGiftParcels } from '@/features/live/gifts/presentation/gift_parcels'
import { streamEndParcels } from '@/features/live/hosting/presentation/stream_ends'
import { reportParcels } from '@/features/moderation/presentation/report_parcels'
import { notificationSettingsParcels } from '@/features/notifications/presentation/notification_settings'
import { commentParcels } from '@/features/posts/presentation/comments/comment_parcels'
import { postParcels } from '@/features/posts/presentation/post_parcels'
import { privacyParcels } from '@/features/privacy/presentation/privacy_actions'
import { avatarParcels } from '@/features/profile/presentation/photo/avatar_parcels'
import { appearanceParcels } from '@/features/profile/presentation/tavo_plus/appearance'
import { decisionParcels } from '@/features/staff/presentation/cases/decision_parcels'
import { badgeParcels } from '@/features/staff/presentation/members/badge_parcels'
import { sanctionParcels } from '@/features/staff/presentation/members/sanction_parcels'
import { highlightParcels } from '@/features/stories/presentation/highlights/highlight_parcels'
import { storyParcels } from '@/features/stories/presentation/new/story_parcels'
import { storyAnswerParcels, storyCommentParcels } from '@/features/stories/presentation/talk/story_words'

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
