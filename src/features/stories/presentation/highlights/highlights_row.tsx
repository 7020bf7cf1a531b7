/*
 * Shows a member's highlights as a row of circles and offers what can be done with each. A tap
 * opens the highlight; the menu of a circle opens an action sheet, where each choice is itself a
 * function that runs once the sheet has answered. The owner may rename or delete, each after a
 * further dialog, and others may report.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { SidewaysRow } from '@/app/widgets/layout/sideways_row'
import { usePagePart } from '@/app/widgets/paged/pull_to_refresh'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useReport } from '@/features/moderation/presentation/use_report'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Highlight } from '../../domain/highlight'
import { highlightLocation } from '../../stories_locations'
import { StoryCircle } from '../lists/story_circle'
import { highlightActionsProvider, shownHighlightsProvider } from './highlight_actions'
import { HighlightCover } from './highlight_cover'
import { useHighlightTitle } from './highlight_title_dialog'
import { highlightsProvider } from './highlights'
import styles from './highlights_row.module.css'

const rowTexts = texts({
  en: {
    highlights: 'Highlights',
    highlight: (title: string) => `${title}, highlight`,
    more: (title: string) => `More: ${title}`,
    rename: 'Rename',
    newName: 'Highlight name',
    delete: 'Delete highlight',
    deleteQuestion: (title: string) => ({
      title: `Delete the highlight "${title}"?`,
      message: "Stories older than 24 hours that aren't in other highlights will be deleted.",
      confirm: 'Delete',
    }),
  },
  ru: {
    highlights: 'Подборки',
    highlight: title => `${title}, подборка`,
    more: title => `Ещё: ${title}`,
    rename: 'Переименовать',
    newName: 'Название подборки',
    delete: 'Удалить подборку',
    deleteQuestion: title => ({
      title: `Удалить подборку «${title}»?`,
      message: 'Истории старше 24 часов, которых нет в других подборках, удалятся.',
      confirm: 'Удалить',
    }),
  },
})

/** On a profile: what its owner keeps. Nothing at all when that is nothing. */
export function HighlightsRow({ ownerId }: { ownerId: string }) {
  const t = useTexts(rowTexts)
  const { nav } = usePage()
  // The hooks stand before the early return below: a page whose row is empty still gets the
  // operations of the list, and the order of hooks stays the same from one render to the next.
  usePagePart(useOperations(highlightsProvider(ownerId)))
  const { value: highlights } = useWatch(shownHighlightsProvider(ownerId))
  // Decides only which menu is offered: the circles and what a tap does are the same for
  // everybody.
  const isOwn = useWatch(sessionUserIdProvider) === ownerId
  const showActions = useHighlightMenu(isOwn)
  // Covers a list that isn't known yet as well as an empty one, so no empty row or label stands on
  // the page while loading.
  if (!highlights?.length) return null
  return (
    <SidewaysRow className={styles.row} label={t.highlights}>
      {highlights.map(highlight => (
        <StoryCircle
          key={highlight.id}
          label={highlight.title}
          title={t.highlight(highlight.title)}
          avatar={<HighlightCover highlight={highlight} size={62} />}
          onClick={() => void nav.push(highlightLocation(ownerId, highlight.id))}
          menu={{ label: t.more(highlight.title), open: () => showActions(highlight) }}
        />
      ))}
    </SidewaysRow>
  )
}

/** Opens what can be done with a highlight. */
function useHighlightMenu(isOwn: boolean) {
  const t = useTexts(rowTexts)
  const { runUserAction } = useUserActions()
  const { showActionSheet, showConfirmDialog } = useDialogs()
  const report = useReport()
  const askTitle = useHighlightTitle()
  const actions = useWatch(highlightActionsProvider)

  const rename = async ({ id, title }: Highlight) => {
    const answer = await askTitle(t.newName, title)
    // `undefined` means that the dialog was given up. An unchanged title isn't sent either: for
    // "Travel", the answers "Travel" and "Travel " both end here, as the dialog trims them.
    if (answer !== undefined && answer !== title) await actions.rename(id, answer)
  }
  const remove = async ({ id, title }: Highlight) => {
    if (await showConfirmDialog(t.deleteQuestion(title))) await actions.delete(id)
  }
  // Everything from the sheet to the request runs inside `runUserAction`. `rename` and `remove`
  // await their requests, so a failure of either reaches it instead of getting lost.
  return (highlight: Highlight) =>
    runUserAction(async () => {
      const ownActions = [
        { icon: Pencil, label: t.rename, value: () => rename(highlight) },
        { icon: Trash2, label: t.delete, value: () => remove(highlight), destructive: true },
      ]
      // Within this function, the name hides the `actions` of the provider. `rename` and `remove`
      // were made outside it and still call the provider's.
      const actions = isOwn ? ownActions : [report({ target: 'storyHighlight', id: highlight.id })]
      // The inner `await` gives the chosen function, the outer one waits for its work. Without a
      // choice there is nothing to call, and the action ends.
      await (await showActionSheet<() => unknown>(highlight.title, actions))?.()
    })
}
