/*
 * Shows a single post on a page of its own. The loader reads the post while the shared record
 * decides whether there is something to show, so a known copy appears before the service has
 * answered. Without a copy the page shows a skeleton, an error with a retry, or a hint that the
 * post is gone. It closes itself after a deletion or after the member has dismissed the post.
 */
import { useEffect, useState } from 'react'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { ScrollFill } from '@/app/widgets/layout/scroll_fill'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import { postEventsProvider } from '../data/post_events'
import { postActionsProvider } from './post_actions'
import { PostCard } from './post_card'
import { postLoaderProvider, postProvider } from './post_provider'
import { PostSkeleton } from './post_skeleton'

const postTexts = texts({
  en: { gone: "This post isn't available" },
  ru: { gone: 'Публикация недоступна' },
})

/** One post alone. */
export default function PostScreen({ id }: { id: string }) {
  return (
    <>
      <TopBar />
      <Content id={id} />
    </>
  )
}

function Content({ id }: { id: string }) {
  const t = useTexts(postTexts)
  const { nav, page } = usePage()
  const { isCurrent } = useLife()
  const actions = useWatch(postActionsProvider)
  const loader = useOperations(postLoaderProvider(id))
  const { error, busy } = useWatch(postLoaderProvider(id))
  const isThere = useWatch(postProvider(id), post => post !== undefined)
  const events = useWatch(postEventsProvider)
  const [isDeleted, setIsDeleted] = useState(false)
  // The deletion is kept in state, because the event comes once and may come while another page
  // lies on top. The effect below then closes this page when it is current again.
  useEffect(
    () => events.listen(event => event.kind === 'deleted' && event.post.id === id && setIsDeleted(true)),
    [events, id],
  )
  // After the member has deleted the post, its page closes, but not from under another page.
  useEffect(() => {
    if (isDeleted && isCurrent) nav.dismiss(page)
  }, [isDeleted, isCurrent, nav, page])

  // Checked before the loader's state: a copy that is there stays visible even when reading it
  // anew fails.
  if (isThere) {
    const dismiss = async () => {
      // The page closes after the action has succeeded; if it rejects, the page stays.
      await actions.notInterested(id)
      nav.dismiss(page)
    }
    const isChosenByService = page.query.get('from') === 'recommended'
    return (
      <ScrollBody>
        <PostCard id={id} isAlone {...(isChosenByService && { onNotInterested: dismiss })} />
      </ScrollBody>
    )
  }
  if (busy && error === undefined)
    return (
      <ScrollBody>
        <PostSkeleton />
      </ScrollBody>
    )
  return (
    <ScrollFill>
      {error === undefined ? (
        <EmptyHint text={t.gone} />
      ) : (
        <ErrorRetry error={error} notFoundText={t.gone} onRetry={() => loader.refreshQuietly()} />
      )}
    </ScrollFill>
  )
}
