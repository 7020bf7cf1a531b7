/*
 * Shows the posts of one hashtag as a grid of three columns. The tag from the page picks the
 * provider, whose state and operations go to the paged view, and each id in the list becomes a
 * tile that leads to the post.
 */
import { PagedView } from '@/app/widgets/paged/paged_view'
import { SkeletonGrid } from '@/app/widgets/skeleton/skeleton'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { postLocation } from '../posts_locations'
import { hashtagPostsProvider } from './post_lists'
import { PostTile } from './post_tile'

const hashtagTexts = texts({
  en: { none: 'No posts with this hashtag yet' },
  ru: { none: 'Публикаций с этим хэштегом пока нет' },
})

/**
 * It stands outside the component, so the view gets the same function on every render.
 */
const cell = (id: string) => <PostTile id={id} locationOf={postLocation} />

export default function HashtagScreen({ tag }: { tag: string }) {
  const t = useTexts(hashtagTexts)
  const provider = hashtagPostsProvider(tag)
  return (
    <>
      <TopBar title={`#${tag}`} />
      <PagedView
        state={useWatch(provider)}
        controller={useOperations(provider)}
        row={cell}
        columns={3}
        loading={<SkeletonGrid columns={3} count={9} />}
        empty={<EmptyHint text={t.none} />}
      />
    </>
  )
}
