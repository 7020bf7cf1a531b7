/*
 * Tells the outbox how a story is stored, sent, taken back and announced. The courier posts the
 * uploaded medium with its words under the parcel's idempotency key, and the story in the answer
 * goes to `arrived`, which passes it on as an event. A recall looks for the story among the
 * member's own and deletes it by its id.
 */
import { plural } from '@/core/l10n/texts'
import { path } from '@/core/network/api_path'
import type { ParcelKind } from '@/core/outbox/parcel'
import {
  type Publishing,
  publishingCourier,
  publishingRecall,
  readPublishing,
  showOwnCopies,
  writePublishing,
} from '@/features/media/data/publishing'
import { provider } from '@/platform/container/container'
import { readStory, type Story } from '../../domain/story'
import { newStoryLocation } from '../../stories_locations'
import { storyEventsProvider } from '../story_actions'

export const storyParcels: ParcelKind<Publishing, Story> = {
  name: 'story',
  counted: {
    en: n => plural(n, { one: `${n} story`, other: `${n} stories` }),
    // Russian needs three forms: 1 история, 2 истории, 5 историй.
    ru: n => plural(n, { one: `${n} история`, few: `${n} истории`, many: `${n} историй` }),
  },
  read: readPublishing,
  write: writePublishing,
  courier: publishingCourier('storyCourier', (api, [mediaId], { caption, tags }, idempotencyKey) =>
    api.send('POST', path`/stories`, {
      body: { mediaId, ...(caption && { caption }), taggedUserIds: tags.map(({ id }) => id) },
      idempotencyKey,
      read: readStory,
    }),
  ),
  recall: publishingRecall(
    async (api, userId, { isIt }) => {
      const stories = await api.getList(path`/users/${userId}/stories`, readStory)
      // The story is recognised by its medium; without a match the result is undefined.
      return stories.find(({ media }) => isIt(media))
    },
    ({ id }) => path`/stories/${id}`,
  ),
  end: provider('storiesArrived', ref => ({
    arrived(parcel, story) {
      showOwnCopies(parcel, [story.media])
      ref.read(storyEventsProvider).tell({ kind: 'published', story })
    },
    // Without a story there is nothing to announce, so no event is sent.
    recalled: (_, story) => story && ref.read(storyEventsProvider).tell({ kind: 'deleted', story }),
    refused: () => ({ location: newStoryLocation(), stays: true }),
  })),
  arrivedText: { en: 'Your story is shared', ru: 'История опубликована' },
}
