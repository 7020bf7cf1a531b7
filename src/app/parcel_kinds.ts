import type { ParcelKind } from '@/core/outbox/parcel'
import { correctionParcels, messageParcels } from '@/features/chat/presentation/chat_parcels'
import { postParcels } from '@/features/posts/presentation/post_parcels'
import { avatarParcels } from '@/features/profile/presentation/avatar_parcels'
import { storyParcels } from '@/features/stories/presentation/story_parcels'

/** All that members send. */
export const parcelKinds = [
  messageParcels,
  correctionParcels,
  postParcels,
  storyParcels,
  avatarParcels,
] as readonly ParcelKind[]
