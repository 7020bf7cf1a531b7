import { useEffect, useRef } from 'react'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { ScrollFill } from '@/app/widgets/layout/scroll_fill'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useScope, useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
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
  const scope = useScope()
  const { nav, page } = usePage()
  const { isCurrent } = useLife()
  const actions = useWatch(postActionsProvider)
  const loader = postLoaderProvider(id)
  const { error, busy } = useWatch(loader)
  const isThere = useWatch(postProvider(id), post => post !== undefined)
  const wasThere = useRef(false)
  useEffect(() => {
    if (isThere) wasThere.current = true
    // Deleted: there is nothing left to look at. A page that lies above it is not taken away.
    else if (wasThere.current && isCurrent) nav.dismiss(page)
  }, [isThere, isCurrent, nav, page])

  if (isThere) {
    const dismiss = async () => {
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
  if (busy)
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
        <ErrorRetry error={error} notFoundText={t.gone} onRetry={() => scope.invalidate(loader)} />
      )}
    </ScrollFill>
  )
}
