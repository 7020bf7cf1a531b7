/*
 * Draws the bottom of the story viewer: the tagged people, and below them one of two rows of
 * controls. A story with `own` gets its viewers, comments, highlights and deletion; any other gets
 * the answer bar with comments and a report button. Most buttons open a sheet or dialog over the
 * viewer. What the viewer has to know meanwhile goes up through two callbacks, one for typing and
 * one for a deletion under way.
 */
import { BookmarkCheck, BookmarkPlus, Eye, MessageCircle, Trash2 } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useReport } from '@/features/moderation/presentation/use_report'
import { UserName } from '@/features/people/presentation/user_name'
import { useWatch } from '@/platform/container/react'
import type { Story } from '../../domain/story'
import { keptInProvider } from '../highlights/highlight_actions'
import { HighlightPicker } from '../highlights/highlight_picker_sheet'
import { storyActionsProvider } from '../story_actions'
import { AnswerBar } from '../talk/answer_bar'
import { StoryComments } from '../talk/story_comments'
import { StoryViewers } from '../talk/story_viewers'
import styles from './story_footer.module.css'

const footerTexts = texts({
  en: {
    comments: 'Comments',
    viewers: 'Viewers',
    keep: 'Highlight',
    delete: 'Delete',
    deleteQuestion: { title: 'Delete story?', confirm: 'Delete' },
    fromHighlights: 'It will also be removed from your highlights.',
  },
  ru: {
    comments: 'Комментарии',
    viewers: 'Просмотры',
    keep: 'В подборку',
    delete: 'Удалить',
    deleteQuestion: { title: 'Удалить историю?', confirm: 'Удалить' },
    fromHighlights: 'Она пропадёт и из подборок.',
  },
})

interface StoryFooterProps {
  story: Story
  /**
   * Passed on to the answer bar alone, so one's own story never calls it from here.
   */
  onTyping: (isTyping: boolean) => void
  /** Gets the story's id while the member is deleting it, and undefined afterwards. */
  onDeleting: (id: string | undefined) => void
}

/** Who is in the story, and what one can say about it or, with one's own, do. */
export function StoryFooter({ story, onTyping, onDeleting }: StoryFooterProps) {
  const t = useTexts(footerTexts)
  const actions = useWatch(storyActionsProvider)
  const { showAppSheet, showConfirmDialog } = useDialogs()
  const l10n = useLocalizations()
  // Prepared for one's own story too, though only the other row shows it: a hook has to run on
  // every render.
  const report = useReport()({ target: 'story', id: story.id })
  const { own } = story
  // Being in at least one highlight changes both the bookmark icon and the question asked before
  // deleting.
  const isKept = useWatch(keptInProvider(story.id)).length > 0
  const keep = () => showAppSheet(close => <HighlightPicker {...{ story, close }} />)
  // The sheet gets the story as it was at the click. StoryViewers works out a newer count by
  // itself and tells it as an event.
  const showViewers = () => showAppSheet(() => <StoryViewers story={story} />, { isTall: true })
  // Built once for both rows, since comments can be opened on one's own story and on another's.
  const comments = (
    <IconButton
      icon={MessageCircle}
      label={t.comments}
      onClick={() => showAppSheet(() => <StoryComments story={story} />, { isTall: true })}
    />
  )
  const remove = async () => {
    // A kept story adds the line about highlights to the question; otherwise the dialog gets no
    // `message` key at all.
    const message = isKept ? { message: t.fromHighlights } : {}
    // A refusal returns before `onDeleting`, so the viewer hears nothing of a deletion that was
    // called off.
    if (!(await showConfirmDialog({ ...t.deleteQuestion, ...message }))) return
    // The id goes up before the request starts, so the viewer knows of the deletion by the time
    // the story disappears from its lists.
    onDeleting(story.id)
    try {
      await actions.delete(story)
    } finally {
      // Runs after a failure as well; otherwise the viewer would go on taking the story for one
      // being deleted. The error itself still leaves `remove`.
      onDeleting(undefined)
    }
  }
  return (
    <div className={styles.footer}>
      {story.tags.length > 0 && (
        <div className={styles.tags}>
          {story.tags.map(user => (
            <UserName key={user.id} user={user} text={`@${user.username ?? user.displayName}`} />
          ))}
        </div>
      )}
      {own ? (
        <div className={styles.own}>
          <button
            type="button"
            title={t.viewers}
            className={styles.viewers}
            onClick={() => void showViewers()}
          >
            <Eye aria-hidden="true" />
            <Spoken>{t.viewers}</Spoken>
            {l10n.formatCompactCount(own.viewsCount)}
          </button>
          {comments}
          <IconButton icon={isKept ? BookmarkCheck : BookmarkPlus} label={t.keep} onClick={keep} />
          <IconButton icon={Trash2} label={t.delete} onClick={remove} />
        </div>
      ) : (
        <AnswerBar story={story} onTyping={onTyping}>
          {comments}
          <IconButton icon={report.icon} label={report.label} onClick={report.value} />
        </AnswerBar>
      )}
    </div>
  )
}
