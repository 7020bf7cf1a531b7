import { useState } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { UnsavedChangesGuard } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useScope, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Post } from '../domain/post'
import styles from './edit_post_screen.module.css'
import { postActionsProvider } from './post_actions'
import { postLoaderProvider, postProvider } from './post_provider'
import { PostWordsForm, usePostWords } from './post_words_form'

const editTexts = texts({
  en: { done: 'Done', gone: "This post isn't available" },
  ru: { done: 'Готово', gone: 'Публикация недоступна' },
})

/** Changes what the author says of a post; its pictures stay. */
export default function EditPostScreen({ id }: { id: string }) {
  const t = useTexts(editTexts)
  const scope = useScope()
  const loader = postLoaderProvider(id)
  const { error, busy } = useWatch(loader)
  const post = useWatch(postProvider(id))
  if (post?.isOwn) return <EditPost post={post} />
  return (
    <>
      <TopBar />
      <div className={styles.state}>
        {!post && busy ? (
          <Spinner size={32} stroke={3} />
        ) : post || error === undefined ? (
          <EmptyHint text={t.gone} />
        ) : (
          <ErrorRetry error={error} notFoundText={t.gone} onRetry={() => scope.invalidate(loader)} />
        )}
      </div>
    </>
  )
}

function EditPost({ post }: { post: Post }) {
  const t = useTexts(editTexts)
  const { nav, page } = usePage()
  const actions = useWatch(postActionsProvider)
  const { fields, isDirty, finish } = usePostWords(post)
  const [isSaving, setIsSaving] = useState(false)
  const save = async () => {
    const words = finish()
    if (!words) return
    setIsSaving(true)
    try {
      await actions.edit(post, words)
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
      <UnsavedChangesGuard isDirty={isDirty} busy={isSaving} />
      {isSaving && <progress className={styles.saving} aria-label={t.done} />}
      <ScrollBody>
        <PostWordsForm fields={fields} disabled={isSaving} lines={[4, 8]} />
      </ScrollBody>
    </>
  )
}
