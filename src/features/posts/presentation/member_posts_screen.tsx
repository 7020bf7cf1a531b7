/*
 * Opens a member's posts as a list of cards that starts at a given post. The query of the page
 * tells whether the list holds the member's own posts or those they are tagged in, and the title
 * names the author of the starting post.
 */
import { useState } from 'react'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserName } from '@/features/people/presentation/user_name'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { PostCard } from './post_card'
import { postProvider } from './post_provider'
import { PostSkeleton } from './post_skeleton'
import { usePostsAround } from './use_posts_around'

const memberTexts = texts({
  en: { gone: "This post isn't available" },
  ru: { gone: 'Публикация недоступна' },
})

const row = (id: string) => <PostCard id={id} />

/** A post of a profile among those around it, the newer ones above. */
export default function MemberPostsScreen({ userId, postId }: { userId: string; postId: string }) {
  const t = useTexts(memberTexts)
  const { page } = usePage()
  // Only the exact value "true" chooses the tagged posts. Anything else, or no value, means the
  // member's own.
  const kind = page.query.get('tagged') === 'true' ? 'tagged' : 'posts'
  const current = useWatch(postProvider(postId), post => post?.author)
  // Whose posts these are stays known when the first one is deleted.
  const [author, setAuthor] = useState(current)
  // Set while rendering, and only when a different author is known, so it settles after one more
  // render. An undefined `current` leaves the last author in the title.
  if (current && current !== author) setAuthor(current)
  return (
    <>
      <TopBar title={author && <UserName user={author} text={author.username} />} />
      <PagedView
        {...usePostsAround({ userId, kind, postId })}
        row={row}
        start={{ key: postId }}
        loading={<PostSkeleton />}
        empty={<EmptyHint text={t.gone} />}
        notFoundText={t.gone}
      />
    </>
  )
}
