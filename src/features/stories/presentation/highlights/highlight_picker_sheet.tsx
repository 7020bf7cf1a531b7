/*
 * Shows the author's highlights as check rows and turns taps into changes for the outbox. Rows and
 * marks come from providers that already count the waiting changes, so this component keeps no
 * choice of its own and has nothing to undo when a change is refused. Adding is queued at once,
 * while removing first finds out whether the story would be lost and asks the member if so.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ListRow } from '@/app/widgets/rows/list_row'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { ContentToCome } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpened } from '@/core/values/use_opened'
import { useOperations, useWatch } from '@/platform/container/react'
import type { Highlight } from '../../domain/highlight'
import type { Story } from '../../domain/story'
import {
  highlightActionsProvider,
  isHighlightComingProvider,
  keptInProvider,
  shownHighlightsProvider,
} from './highlight_actions'
import { HighlightCover } from './highlight_cover'
import styles from './highlight_picker_sheet.module.css'
import { useHighlightTitle } from './highlight_title_dialog'
import { highlightsProvider } from './highlights'

const pickerTexts = texts({
  en: {
    title: 'Add to highlight',
    meaning: 'A story in a highlight stays on your profile after 24 hours',
    create: 'New highlight',
    lastQuestion: {
      title: 'Remove from highlight?',
      message: "This story is over a day old and isn't in any other highlight — it will be deleted for good.",
      confirm: 'Remove',
    },
  },
  ru: {
    title: 'Сохранить в подборку',
    meaning: 'История из подборки остаётся в профиле и после 24 часов',
    create: 'Новая подборка',
    lastQuestion: {
      title: 'Убрать из подборки?',
      message: 'Истории больше суток, и других подборок с ней нет\u00a0— она удалится навсегда.',
      confirm: 'Убрать',
    },
  },
})

interface HighlightPickerProps {
  story: Story
  close: () => void
}

/** The content of a sheet: where the member keeps this story of theirs. */
export function HighlightPicker({ story, close }: HighlightPickerProps) {
  const t = useTexts(pickerTexts)
  const { showConfirmDialog } = useDialogs()
  const askTitle = useHighlightTitle()
  const actions = useWatch(highlightActionsProvider)
  // These operations belong to the list as the service gives it, which is what opening and
  // retrying concern. The rows below use the one with waiting changes.
  const list = useOperations(highlightsProvider(story.author.id))
  useOpened(list)
  const { value: highlights, error, busy } = useWatch(shownHighlightsProvider(story.author.id))
  const keptIn = useWatch(keptInProvider(story.id))
  const isComing = useWatch(isHighlightComingProvider)
  // True while the service is asked about a last place. The check rows take no taps then, so a
  // second question can't start on top of the first.
  const [isBusy, setIsBusy] = useState(false)

  // Without a title nothing is queued.
  const create = async () => {
    const title = await askTitle(t.create)
    if (title !== undefined) await actions.create(title, story)
  }
  // The rows are freed even when the question fails, and the error still reaches the caller. They
  // are also free again before the confirmation opens.
  const ask = async (question: () => Promise<boolean>) => {
    setIsBusy(true)
    try {
      return await question()
    } finally {
      setIsBusy(false)
    }
  }
  const toggle = async ({ id }: Highlight) => {
    const isKept = keptIn.includes(id)
    // Adding can't lose the story, so it needs no question.
    if (!isKept) return actions.keep(story, id)
    const isLast = await ask(() => actions.isLastPlace(story, id))
    if (isLast && !(await showConfirmDialog(t.lastQuestion))) return
    // A true value here also means consent, since a member who declined has already left. With
    // false, the check is made once more when the change is sent, and the removal is refused if
    // this has become the last place by then.
    await actions.letGo(story, id, isLast)
    // The story itself is gone now.
    if (isLast) close()
  }
  // A new highlight can be made even while the list is loading or has failed; only the rows give
  // way to the placeholder.
  return (
    <>
      <AppSheetHeader title={t.title} />
      <p className={styles.meaning}>{t.meaning}</p>
      <ListRow
        icon={
          <span className={styles.create}>
            <Plus aria-hidden="true" />
          </span>
        }
        title={t.create}
        busy={isComing}
        onClick={create}
      />
      {highlights?.map(highlight => (
        <AppSwitchListTile
          key={highlight.id}
          look="check"
          icon={<HighlightCover highlight={highlight} size={48} />}
          title={highlight.title}
          value={keptIn.includes(highlight.id)}
          onChanged={isBusy ? undefined : () => toggle(highlight)}
        />
      ))}
      {!highlights && <ContentToCome error={error} busy={busy} onRetry={() => list.refreshQuietly()} />}
    </>
  )
}
