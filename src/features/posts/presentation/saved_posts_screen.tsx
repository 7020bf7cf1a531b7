import { PagedView } from '@/app/widgets/paged/paged_view'
import { SkeletonGrid } from '@/app/widgets/skeleton/skeleton'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { postLocation } from '../posts_locations'
import { savedPostsProvider } from './post_lists'
import { PostTile } from './post_tile'

const savedTexts = texts({
  en: { none: 'Your saved posts will appear here' },
  ru: { none: 'Здесь будут сохранённые публикации' },
})

const saved = { saved: 'true' } as const
const cell = (id: string) => <PostTile id={id} locationOf={postLocation} around={saved} />

/** The posts that the member has put aside. */
export default function SavedPostsScreen() {
  const t = useTexts(savedTexts)
  return (
    <>
      <TopBar />
      <PagedView
        state={useWatch(savedPostsProvider)}
        controller={useOperations(savedPostsProvider)}
        row={cell}
        columns={3}
        loading={<SkeletonGrid columns={3} count={9} />}
        empty={<EmptyHint text={t.none} />}
      />
    </>
  )
}
