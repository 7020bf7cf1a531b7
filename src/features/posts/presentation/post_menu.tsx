/*
 * Puts a button on a post that opens a sheet with what the member can do. A post of their own
 * offers edit and delete, and with the subscription active an entry to pin or unpin it. Somebody
 * else's post offers a report, after entries to hide it or to remove the member's tag where these
 * apply. Both variants build a list of entries whose values are functions, and one shared
 * component shows the list and runs the chosen function.
 */
import { CircleOff, Ellipsis, Pencil, Pin, PinOff, Tag, Trash2 } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import type { SheetAction } from '@/app/widgets/dialogs/action_sheet'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useReport } from '@/features/moderation/presentation/use_report'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { hasActiveTavoPlusProvider } from '@/features/subscriptions/presentation/tavo_plus'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Post } from '../domain/post'
import { editPostLocation } from '../posts_locations'
import { postActionsProvider } from './post_actions'
import { pinnedPostsProvider } from './post_lists'

const menuTexts = texts({
  en: {
    more: 'More',
    edit: 'Edit',
    pin: 'Pin to profile',
    unpin: 'Unpin from profile',
    delete: 'Delete',
    deleteTitle: 'Delete post?',
    notInterested: 'Not interested',
    untag: 'Remove my tag',
  },
  ru: {
    more: 'Ещё',
    edit: 'Изменить',
    pin: 'Закрепить в профиле',
    unpin: 'Открепить от профиля',
    delete: 'Удалить',
    deleteTitle: 'Удалить публикацию?',
    notInterested: 'Не интересно',
    untag: 'Убрать отметку',
  },
})

interface PostMenuProps {
  post: Post
  /** Only for a post that the service has chosen. */
  onNotInterested?: (() => unknown) | undefined
}

/** What the member can do with a post besides the heart. */
export function PostMenu({ post, onNotInterested }: PostMenuProps) {
  // Without an account value `me?.id` is undefined and matches no tag that has an id, so the entry
  // for untagging stays away.
  const me = useWatch(myAccountProvider, ({ value }) => value)
  const hasTavoPlus = useWatch(hasActiveTavoPlusProvider)
  // The pinned posts are watched in a component of their own, because a hook may not be called
  // under a condition. Without the subscription this menu does not watch them.
  if (post.isOwn) return hasTavoPlus ? <MenuWithPin post={post} /> : <OwnMenu post={post} pin={undefined} />
  return (
    <OthersMenu
      post={post}
      onNotInterested={onNotInterested}
      isTagged={post.tags.some(({ id }) => id === me?.id)}
    />
  )
}

function MenuWithPin({ post }: PostMenuProps) {
  const { value } = useWatch(pinnedPostsProvider(post.author.id))
  // Until the list is there, `value` is undefined and so is `pin`: no entry shows. With ['7']
  // loaded, post 7 gets false (unpin) and post 8 gets true (pin). An empty list is truthy and
  // gives true.
  return <OwnMenu post={post} pin={value && !value.includes(post.id)} />
}

/** `pin`: whether the entry pins the post or unpins it; undefined when there is no such entry. */
function OwnMenu({ post, pin }: { post: Post; pin: boolean | undefined }) {
  const t = useTexts(menuTexts)
  const actions = useWatch(postActionsProvider)
  const { nav } = usePage()
  const { showConfirmDialog } = useDialogs()
  const entries: Entry[] = [
    { icon: Pencil, label: t.edit, value: () => void nav.push(editPostLocation(post.id)) },
    {
      icon: Trash2,
      label: t.delete,
      destructive: true,
      value: async () => {
        if (await showConfirmDialog({ title: t.deleteTitle, confirm: t.delete })) await actions.delete(post)
      },
    },
  ]
  // Compared with undefined, because false is a valid case: it means unpin. The entry goes in
  // front of edit.
  if (pin !== undefined)
    entries.unshift({
      icon: pin ? Pin : PinOff,
      label: pin ? t.pin : t.unpin,
      value: () => actions.setPinned(post, pin),
    })
  return <Menu entries={entries} />
}

function OthersMenu({ post, onNotInterested, isTagged }: PostMenuProps & { isTagged: boolean }) {
  const t = useTexts(menuTexts)
  const actions = useWatch(postActionsProvider)
  const report = useReport()
  const entries: Entry[] = []
  if (onNotInterested) entries.push({ icon: CircleOff, label: t.notInterested, value: onNotInterested })
  if (isTagged) entries.push({ icon: Tag, label: t.untag, value: () => actions.untagMe(post.id) })
  entries.push(report({ target: 'post', id: post.id }))
  return <Menu entries={entries} />
}

type Entry = SheetAction<() => unknown>

function Menu({ entries }: { entries: readonly Entry[] }) {
  const t = useTexts(menuTexts)
  const { showActionSheet } = useDialogs()
  const open = async () => {
    const act = await showActionSheet(t.more, entries)
    // Runs after the sheet has given its answer; without a choice nothing is called. Awaiting it
    // lets a failed action reject the promise that `onClick` returned.
    await act?.()
  }
  return <IconButton icon={Ellipsis} label={t.more} onClick={open} />
}
