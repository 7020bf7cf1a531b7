/*
 * A plus button that asks what to create and opens the page for it. The choices are a post, a
 * story and a live stream, shown in an action sheet; the chosen one's location is pushed onto the
 * page's navigation.
 */
import { CircleDashed, Images, Plus, Radio } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { newStreamLocation } from '@/features/live/live_locations'
import { newPostLocation } from '@/features/posts/posts_locations'
import { newStoryLocation } from '@/features/stories/stories_locations'
import { usePage } from '@/platform/navigation/use_page'

const createTexts = texts({
  en: { create: 'Create', post: 'Post', postMore: 'Photos and videos', story: 'Story', live: 'Live' },
  ru: { create: 'Создать', post: 'Публикация', postMore: 'Фото и видео', story: 'История', live: 'Эфир' },
})

export function CreateContentButton() {
  const t = useTexts(createTexts)
  const { nav } = usePage()
  const { showActionSheet } = useDialogs()
  // Each choice has its location as its value, so the sheet's answer can be pushed as it is.
  // Without an answer nothing opens.
  const create = async () => {
    const location = await showActionSheet(t.create, [
      { icon: Images, label: t.post, subtitle: t.postMore, value: newPostLocation() },
      { icon: CircleDashed, label: t.story, value: newStoryLocation() },
      { icon: Radio, label: t.live, value: newStreamLocation() },
    ])
    if (location) void nav.push(location)
  }
  return <IconButton icon={Plus} label={t.create} onClick={create} />
}
