import { present } from '@/core/json'
import { countedTexts } from '@/core/l10n/counted_texts'
import { plural } from '@/core/l10n/texts'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import type { ApiClient } from '@/core/network/api_client'
import { ApiException, isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import type { Paged } from '@/core/network/page'
import { courierBy, recallBy } from '@/core/outbox/courier_by'
import { chatWordsProvider, halfWrittenProvider } from '@/core/outbox/half_written'
import { messageRecall } from '@/core/outbox/message_recall'
import { watchWaiting } from '@/core/outbox/own_outbox'
import type { ParcelKind, Refused } from '@/core/outbox/parcel'
import { withWaiting } from '@/core/paging/with_waiting'
import { apiClientProvider } from '@/core/providers'
import { chatLocation } from '@/features/chat/chat_locations'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import {
  Controller,
  controllerProvider,
  family,
  type Loaded,
  provider,
  type Ref,
} from '@/platform/container/container'
import { oneStory } from '../../domain/one_story'
import type { StoryComment } from '../../domain/story_talk'
import { storyLocation } from '../../stories_locations'
import { storyEventsProvider } from '../story_actions'
import { removeStoryComment, storyCommentsProvider, storyTalkProvider } from './story_talk'

/** Something said to a story: for all who see it, or for its author alone. */
interface StoryRemark {
  readonly storyId: string
  readonly authorId: string
  readonly text: string
  /** The path of the page where it was written. */
  readonly page?: string | undefined
}

const read: ParcelKind<StoryRemark>['read'] = json =>
  present({
    storyId: json.text('storyId'),
    authorId: json.text('authorId'),
    text: json.text('text'),
    page: json.optional.text('page'),
  })

/** What is being written under a story. */
export const storyCommentWordsProvider = (storyId: string) => halfWrittenProvider(`story-comment/${storyId}`)

/** What is being written to the author of a story. */
export const storyAnswerWordsProvider = (storyId: string) => halfWrittenProvider(`story-answer/${storyId}`)

class StoryInView extends Controller<string | undefined> {
  readonly show = (id: string | undefined) => {
    this.state = id
  }
}

/** The id of the story on the screen: whoever looks at it need not be led back there to refused words. */
export const storyInViewProvider = controllerProvider('storyInView', () => new StoryInView(undefined), {
  keepAlive: true,
})

/** Leads to where refused words stand again, unless the member is there already. */
function wayBack(ref: Ref, { storyId, authorId, page = storyLocation(authorId) }: StoryRemark): Refused {
  const isThere = ref.read(navigationLocationProvider) === page && ref.read(storyInViewProvider) === storyId
  return isThere ? {} : { location: oneStory(page, storyId) }
}

export const storyCommentParcels: ParcelKind<StoryRemark, void> = {
  name: 'storyComment',
  counted: { en: countedTexts.en.comments, ru: countedTexts.ru.comments },
  read,
  write: remark => ({ ...remark }),
  lineOf: ({ storyId }) => `comments of story ${storyId}`,
  courier: courierBy((api, { id, content: { storyId, text } }) =>
    api.send('POST', path`/stories/${storyId}/comments`, { body: { id, text } }),
  ),
  recall: recallBy((api, { id, content: { storyId } }) => removeStoryComment(api, storyId, id)),
  end: provider('storyCommentsArrived', ref => ({
    arrived({ id, content: { storyId, text } }) {
      const comments = ref.read(storyCommentsProvider(storyId).controller)
      const { value: author } = ref.read(myAccountProvider)
      if (author) comments.update(all => [{ id, author, text }, ...all.filter(each => each.id !== id)])
      comments.upkeep.mayHaveChanged()
    },
    recalled: ({ id, content: { storyId } }) => ref.read(storyTalkProvider).shownUnder(storyId).remove(id),
    refused({ content, failure }) {
      const { storyId, text } = content
      if (isMissing(failure)) {
        letGo(ref, storyId)
        return {}
      }
      ref.read(storyCommentWordsProvider(storyId).controller).takeBack({ text })
      return wayBack(ref, content)
    },
  })),
}

/** Answers to a story, which the service puts into the chat with its author. */
export const storyAnswerParcels: ParcelKind<StoryRemark, void> = {
  name: 'storyAnswer',
  counted: {
    en: n => plural(n, { one: `${n} answer`, other: `${n} answers` }),
    ru: n => plural(n, { one: `${n} ответ`, few: `${n} ответа`, many: `${n} ответов` }),
  },
  read,
  write: remark => ({ ...remark }),
  lineOf: ({ authorId }) => `answers to ${authorId}`,
  courier: courierBy((api, { id: clientMessageId, content: { storyId, text } }) =>
    api.send('POST', path`/chats/story-answers`, { body: { clientMessageId, storyId, text } }),
  ),
  recall: messageRecall((api, { content: { authorId } }) => findChat(api, authorId)),
  isUnseen: true,
  end: provider('storyAnswersArrived', ref => ({
    async refused({ content, failure }) {
      const { storyId, authorId, text } = content
      if (isMissing(failure)) letGo(ref, storyId)
      // The story is over. What was said of it belongs to the chat with its author, if there may be one.
      const chatId = isMissing(failure) && (await findChat(ref.read(apiClientProvider), authorId))
      const words = chatId ? chatWordsProvider(chatId) : storyAnswerWordsProvider(storyId)
      ref.read(words.controller).takeBack({ text })
      return chatId ? { location: chatLocation(chatId) } : wayBack(ref, content)
    },
  })),
  arrivedText: { en: 'Sent to the chat', ru: 'Отправлено в чат' },
}

/** Takes a story that is gone off the screens that still show it. */
const letGo = (ref: Ref, id: string) => ref.read(storyEventsProvider).tell({ kind: 'deleted', story: { id } })

/** Undefined when the two may not write to each other, and never have. */
const findChat = (api: ApiClient, userId: string): Promise<string | undefined> =>
  api.send('POST', path`/chats/direct`, { body: { userId }, read: json => json.text('id') }).catch(error => {
    if (error instanceof ApiException && [403, 404, 410].includes(error.statusCode ?? 0)) return undefined
    throw error
  })

/** What people say under a story, the newest first, with what the member has written and nobody else has yet. */
export const shownStoryCommentsProvider = family(
  'shownStoryComments',
  (ref, storyId: string): Loaded<Paged<StoryComment>> => {
    const comments = ref.watch(storyCommentsProvider(storyId))
    const { value: author } = ref.watch(myAccountProvider)
    if (!author) return comments
    // While only the answer to its sending is missing, a comment may already be in the list.
    const arrived = new Set(comments.value?.items.map(({ id }) => id))
    const waiting = (watchWaiting(ref, storyCommentParcels) ?? [])
      .filter(({ id, content }) => content.storyId === storyId && !arrived.has(id))
      .map(({ id, content: { text } }) => ({ id, author, text, isWaiting: true }))
    return withWaiting(comments, waiting.reverse())
  },
)
