import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserName } from '@/features/people/presentation/user_name'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { PostCard } from './post_card'
import { postsFromProvider } from './post_lists'
import { postProvider } from './post_provider'
import { PostSkeleton } from './post_skeleton'

const memberTexts = texts({
  en: { gone: "This post isn't available" },
  ru: { gone: 'Публикация недоступна' },
})

const row = (id: string) => <PostCard id={id} />

/** A post of a profile, and those that follow it there. */
export default function MemberPostsScreen({ userId, postId }: { userId: string; postId: string }) {
  const t = useTexts(memberTexts)
  const { page } = usePage()
  const kind = page.query.get('tagged') === 'true' ? 'tagged' : 'posts'
  const provider = postsFromProvider({ userId, kind, postId })
  const author = useWatch(postProvider(postId), post => post?.author)
  return (
    <>
      <TopBar title={author && <UserName user={author} text={author.username} />} />
      <PagedView
        state={useWatch(provider)}
        controller={useOperations(provider)}
        row={row}
        loading={<PostSkeleton />}
        empty={<EmptyHint text={t.gone} />}
      />
    </>
  )
}
