/*
 * Loads a post afresh and lets its author change the words. The outer screen decides whether there
 * is something to edit, and otherwise shows the loading, the error or that the post is gone. The
 * inner form starts from the post and from words noted in the local store, if there are any.
 * Saving goes through the post actions and closes the page, while the guard for unsaved changes
 * can note the words for later.
 */
import { useEffect, useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { UnsavedChangesGuard } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { ContentToCome, EmptyHint, SavingBar } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { localStoreProvider } from '@/core/storage/account_stores'
import { readNoted } from '@/core/storage/later_forms'
import { readMediaWords, writeMediaWords } from '@/features/media/domain/media_words'
import { useScope, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Post } from '../domain/post'
import { wordsOf } from '../domain/post_words'
import { postActionsProvider } from './post_actions'
import { freshPostProvider, postProvider } from './post_provider'
import { PostWordsForm, usePostWords } from './post_words_form'

const editTexts = texts({
  en: { done: 'Done', gone: "This post isn't available" },
  ru: { done: 'Готово', gone: 'Публикация недоступна' },
})

/** Changes what the author says of a post; its pictures stay. */
export default function EditPostScreen({ id }: { id: string }) {
  const t = useTexts(editTexts)
  const scope = useScope()
  const reading = freshPostProvider({ id, page: usePage().page.id })
  const { value: post, error, busy } = useWatch(reading)
  // The record is watched beside the fresh reading, so the form also goes away when the post is
  // removed while it is open.
  const isThere = useWatch(postProvider(id), post => post !== undefined)
  // Somebody else's post falls through to the hint below, like one that is gone, because it loads
  // without an error.
  if (post?.isOwn && isThere) return <EditPost post={post} />
  return (
    <>
      <TopBar />
      {error === undefined && !busy ? (
        <EmptyHint text={t.gone} />
      ) : (
        <ContentToCome
          error={error}
          busy={busy}
          notFoundText={t.gone}
          onRetry={() => scope.invalidate(reading)}
        />
      )}
    </>
  )
}

function EditPost({ post }: { post: Post }) {
  const t = useTexts(editTexts)
  const { nav, page } = usePage()
  const actions = useWatch(postActionsProvider)
  const store = useWatch(localStoreProvider)
  const place = `post-words/${post.id}`
  // The note is read while rendering, in the initial state, and the effect below clears it only
  // afterwards. Read any later, it would be lost.
  const [kept] = useState(() => readNoted(store, place, readMediaWords))
  useEffect(() => store.note(place, undefined), [store, place])
  const { fields, isDirty, written, finish } = usePostWords(post, kept)
  // These are the words as they stand. They don't go through `finish`, which can refuse them.
  const keep = async () => store.note(place, writeMediaWords(written()))
  const [isSaving, setIsSaving] = useState(false)
  const save = async () => {
    const words = finish()
    // Without finished words nothing is sent, and the form stays open.
    if (!words) return
    setIsSaving(true)
    try {
      // Closing waits for the answer. When the edit fails, the page stays with what was written,
      // the form is enabled again and the error goes on to the caller.
      await actions.edit(post, wordsOf(words))
      nav.close(page)
    } finally {
      setIsSaving(false)
    }
  }
  return (
    <>
      <TopBar>
        <Button kind="text" compact disabled={isSaving} onClick={save}>
          {t.done}
        </Button>
      </TopBar>
      <UnsavedChangesGuard isDirty={isDirty} busy={isSaving} keep={keep} />
      {isSaving && <SavingBar label={t.done} />}
      <ScrollBody>
        <PostWordsForm fields={fields} disabled={isSaving} lines={[4, 8]} />
      </ScrollBody>
    </>
  )
}
