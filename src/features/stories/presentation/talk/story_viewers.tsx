/*
 * Shows the paged list of people who saw a story, under a title with their number. The story
 * brings a count of its own, which may be older than the list, so the two are reconciled on each
 * render. When the result differs from the story's count, an effect tells it as a `counted` story
 * event, for others who show the story.
 */
import { useEffect, useEffectEvent } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import type { Story } from '../../domain/story'
import type { StoryView } from '../../domain/story_talk'
import { storyEventsProvider } from '../story_actions'
import { storyViewsProvider } from './story_talk'
import styles from './story_viewers.module.css'

const viewersTexts = texts({
  en: { title: (count: string) => `Viewers · ${count}`, none: 'No one has viewed it yet' },
  ru: { title: count => `Просмотры · ${count}`, none: 'Пока никто не посмотрел' },
})

/**
 * Kept outside the component, so that it is the same function on every render.
 */
const row = (view: StoryView) => <Viewer {...view} />

/** The content of a sheet: who has seen a story of the member's. */
export function StoryViewers({ story }: { story: Story }) {
  const t = useTexts(viewersTexts)
  const l10n = useLocalizations()
  const provider = storyViewsProvider(story.id)
  const state = useWatch(provider)
  const events = useWatch(storyEventsProvider)
  const known = story.own?.viewsCount ?? 0
  const { items = [], nextCursor } = state.value ?? {}
  // Only a list without a next cursor is complete, and then its length is the count, even if lower
  // than the known one. Until then the larger number wins: with 12 known and 10 loaded it is 12;
  // if the list ends at 11, it becomes 11.
  const count = state.value && nextCursor === undefined ? items.length : Math.max(known, items.length)

  // The list may know of more viewers than the story, which was read earlier.
  const tell = useEffectEvent(() => {
    // Without `own` there is no count to correct. Equal numbers are not told, so a story that
    // already carries the new count causes no further event.
    const { own } = story
    if (own && count !== known)
      events.tell({ kind: 'counted', story: { ...story, own: { ...own, viewsCount: count } } })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new number is news
  useEffect(() => tell(), [count])
  return (
    <>
      <AppSheetHeader title={t.title(l10n.formatCount(count))} />
      <PagedView
        state={state}
        controller={useOperations(provider)}
        row={row}
        empty={<EmptyHint text={t.none} />}
      />
    </>
  )
}

function Viewer({ user, viewedAt }: StoryView) {
  const l10n = useLocalizations()
  return (
    <UserTile user={user} trailing={<span className={styles.age}>{l10n.formatShortAge(viewedAt)}</span>} />
  )
}
