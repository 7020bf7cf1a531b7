import { sessionUserIdProvider } from '@/core/auth/session'
import { type Json, present } from '@/core/json'
import { plural } from '@/core/l10n/texts'
import type { ApiClient } from '@/core/network/api_client'
import { ApiException, unlessMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { type ServiceClock, serviceClockProvider } from '@/core/network/service_clock'
import type { Parcel, ParcelKind } from '@/core/outbox/parcel'
import { accountApiClientProvider } from '@/core/providers'
import { myProfileLocation } from '@/features/profile/profile_locations'
import { family, provider } from '@/platform/container/container'
import { type Highlight, readHighlight } from '../../domain/highlight'
import { highlightsProvider } from './highlights'
import { readStoryPlaces, storyPlacesProvider, withoutHighlight } from './story_places'

const acts = { create: 'create', rename: 'rename', delete: 'delete', add: 'add', remove: 'remove' } as const

/** What a member does to their highlights, or to the place of a story in one of them. */
export interface HighlightChange {
  readonly act: keyof typeof acts
  /** The highlight. Absent for a new one, which gets its id from the service. */
  readonly id?: string | undefined
  readonly title?: string | undefined
  readonly storyId?: string | undefined
  /** The member has agreed to lose the story, should no other highlight hold it. */
  readonly mayEnd?: boolean | undefined
}

const lastPlace = 'last_place'
const staysText = {
  en: "The story stays in the highlight: it isn't in any other, so removing it would delete it for good.",
  ru: 'История осталась в подборке: других подборок с ней нет, и без этой она удалилась бы навсегда.',
}

/** Whether the story would go for good: on another phone, and in a queue, much may have happened since the tap. */
async function isLastPlace(api: ApiClient, clock: ServiceClock, id: string, storyId: string) {
  const read = (json: Json) => ({ places: readStoryPlaces(json), expiresAt: json.time('expiresAt') })
  const stories = (await api.getList(path`/highlights/${id}/stories`, read).catch(unlessMissing)) ?? []
  const story = stories.find(({ places }) => places?.id === storyId)
  return !!story && +story.expiresAt <= clock.now() && story.places!.highlightIds.every(each => each === id)
}

async function make(
  api: ApiClient,
  clock: ServiceClock,
  { id: idempotencyKey, content }: Parcel<HighlightChange>,
): Promise<Highlight | undefined> {
  const { act, id = '', title, storyId = '', mayEnd } = content
  const place = path`/highlights/${id}/stories/${storyId}`
  const options = { idempotencyKey, read: readHighlight }
  switch (act) {
    case 'create':
      return api.send('POST', path`/highlights`, { body: { title, storyId }, ...options })
    case 'rename':
      return api.send('PATCH', path`/highlights/${id}`, { body: { title }, ...options })
    case 'delete':
      await api.send('DELETE', path`/highlights/${id}`).catch(unlessMissing)
      break
    case 'add':
      await api.send('PUT', place)
      break
    case 'remove':
      if (!mayEnd && (await isLastPlace(api, clock, id, storyId)))
        throw new ApiException({ code: lastPlace, statusCode: 409 })
      await api.send('DELETE', place).catch(unlessMissing)
  }
  return undefined
}

/** The service answers a new or renamed highlight with its current state, and other changes with nothing. */
export const highlightParcels: ParcelKind<HighlightChange, Highlight | undefined> = {
  name: 'highlight',
  counted: {
    en: n => plural(n, { one: `${n} change to highlights`, other: `${n} changes to highlights` }),
    ru: n =>
      plural(n, {
        one: `${n} изменение в подборках`,
        few: `${n} изменения в подборках`,
        many: `${n} изменений в подборках`,
      }),
  },
  read: json =>
    present({
      act: json.enum('act', acts),
      id: json.optional.text('id'),
      title: json.optional.text('title'),
      storyId: json.optional.text('storyId'),
      mayEnd: json.optional.boolean('mayEnd'),
    }),
  write: change => ({ ...change }),
  // One line for all highlights: whether a story has another place depends on every earlier change.
  lineOf: () => 'own highlights',
  courier: family('highlightCourier', (ref, userId: string) => {
    const api = ref.watch(accountApiClientProvider(userId))
    const clock = ref.watch(serviceClockProvider)
    return (parcel, _, thrownAway) => make(api.repeatingUntil(thrownAway), clock, parcel)
  }),
  end: provider('highlightsArrived', ref => {
    const places = ref.watch(storyPlacesProvider)
    const highlights = ref.watch(highlightsProvider(ref.watch(sessionUserIdProvider) ?? '').controller)
    return {
      arrived({ content }, now) {
        highlights.update(all => withChange(all, content, now))
        const { act, storyId, id = now?.id } = content
        if (act === 'delete') places.changeAll(story => withoutHighlight(id!, story))
        else if (storyId) {
          const others = withoutHighlight(id!, places.get(storyId) ?? { id: storyId, highlightIds: [] })
          const highlightIds = act === 'remove' ? others.highlightIds : [...others.highlightIds, id!]
          places.put([{ ...others, highlightIds }], places.moment())
        }
        // The story may have been the highlight's cover, or its last one, with which the highlight goes, too.
        highlights.upkeep.mayHaveChanged()
      },
      refused({ failure }) {
        highlights.upkeep.mayHaveChanged()
        return { location: myProfileLocation(), ...(failure?.code === lastPlace && { text: staysText }) }
      },
    }
  }),
}

/** The highlights after a change. `made`: the highlight with which the service has answered. */
export function withChange(
  all: readonly Highlight[],
  { act, id, title }: HighlightChange,
  made?: Highlight,
): readonly Highlight[] {
  // A list that came before this answer may have it already.
  if (made && act === 'create') return [made, ...all.filter(each => each.id !== made.id)]
  if (made) return all.map(each => (each.id === id ? made : each))
  if (act === 'rename') return all.map(each => (each.id === id ? { ...each, title: title! } : each))
  return act === 'delete' ? all.filter(each => each.id !== id) : all
}
