/*
 * Draws a plus button, and takes the member to the location that the sheet answers with. The value
 * of each entry is a route, so no table from choice to screen is needed: another entry needs only
 * its icon, its words in both languages and its path.
 */
import { CircleDashed, Images, Plus, Radio } from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import { IconButton } from '../button/icon_button'
import { useDialogs } from '../dialogs/use_dialogs'

const createTexts = texts({
  en: { create: 'Create', post: 'Post', postMore: 'Photos and videos', story: 'Story', live: 'Live' },
  ru: { create: 'Создать', post: 'Публикация', postMore: 'Фото и видео', story: 'История', live: 'Эфир' },
})

export function CreateContentButton() {
  const t = useTexts(createTexts)
  const { nav } = usePage()
  const { showActionSheet } = useDialogs()
  const create = async () => {
    const location = await showActionSheet([
      { icon: Images, label: t.post, subtitle: t.postMore, value: '/posts/new' },
      { icon: CircleDashed, label: t.story, value: '/stories/new' },
      { icon: Radio, label: t.live, value: '/live/new' },
    ])
    // A dismissed sheet answers undefined: then the member stays where they are. Nothing waits for
    // the navigation, hence `void`.
    if (location) void nav.push(location)
  }
  return <IconButton icon={Plus} label={t.create} onClick={create} />
}
