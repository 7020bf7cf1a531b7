/*
 * Offers what can be done with another member: follow or unfollow, message, unblock, and, behind a
 * menu button, report and block. Both components draw from the relationship they are given and
 * hand the relation changes to `run`, with a question to confirm where one is wanted. `running`
 * names the action under way; while it is set, the follow and menu buttons are disabled, so a
 * second action can't be started from them.
 */
import { Ban, EllipsisVertical } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import type { SheetAction } from '@/app/widgets/dialogs/action_sheet'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { MessageButton } from '@/features/chat/presentation/message_button'
import { useReport } from '@/features/moderation/presentation/use_report'
import type { ProfileView } from '@/features/people/domain/profile'
import type { Relationship } from '@/features/people/domain/relationship'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UnblockButton } from '@/features/people/presentation/unblock_button'
import type { RelationActions } from '@/features/people/presentation/use_relation_actions'
import styles from './profile_actions.module.css'

/**
 * `none`, `requested` and `following` are also the values of `follow`, and the button looks its
 * label up by them. Renaming one of these keys breaks that lookup.
 */
const actionTexts = texts({
  en: {
    none: 'Follow',
    back: 'Follow back',
    requested: 'Requested',
    following: 'Following',
    followsYou: 'Follows you',
    unfollow: { title: 'Unfollow?', confirm: 'Unfollow' },
    unfollowPrivate:
      "The account is private: to see their posts and stories again, you'll have to send a request.",
    more: 'More',
    block: 'Block',
    blockTitle: 'Block?',
    blockMeans: (name: string) =>
      `${name} won't be able to find you, message or call you. Your follows of each other will be removed, and their likes, comments and tags will disappear from your posts.`,
  },
  ru: {
    none: 'Подписаться',
    back: 'Подписаться в ответ',
    requested: 'Запрос отправлен',
    following: 'Вы подписаны',
    followsYou: 'Подписан(а) на вас',
    unfollow: { title: 'Отписаться?', confirm: 'Отписаться' },
    unfollowPrivate: 'Аккаунт закрытый: чтобы снова видеть публикации и истории, придётся отправить запрос.',
    more: 'Ещё',
    block: 'Заблокировать',
    blockTitle: 'Заблокировать?',
    blockMeans: name =>
      `${name} не сможет найти вас, написать или позвонить вам. Подписки друг на друга отменятся, а лайки, комментарии и отметки этого человека исчезнут с ваших публикаций.`,
  },
})

interface ProfileActionsProps extends RelationActions {
  profile: ProfileView
  relationship: Relationship
}

/** What one can do with the member whose profile it is. */
export function ProfileActions({ profile, relationship, running, run }: ProfileActionsProps) {
  const t = useTexts(actionTexts)
  const { follow, followsYou, blockedByYou } = relationship
  // Blocking comes before everything else: no follow or message button is drawn until the member
  // is unblocked.
  if (blockedByYou)
    return (
      <div className={styles.actions}>
        <UnblockButton user={profile.user} compact running={running} run={run} />
      </div>
    )
  // A request not yet answered counts as something to undo, so 'requested' leads to 'unfollow'
  // just as 'following' does.
  const action = follow === 'none' ? 'follow' : 'unfollow'
  // Only an actual follow is asked about; following and withdrawing a request pass no question.
  // For a private account the warning is added to the title and the button text, as coming back
  // takes a new request.
  const question =
    follow === 'following'
      ? { ...t.unfollow, ...(profile.isPrivate && { message: t.unfollowPrivate }) }
      : undefined
  // The spinner shows only for this button's own action, but any running action disables it. The
  // line about being followed is dropped once the follow is mutual; with a request pending it
  // stays.
  return (
    <div className={styles.actions}>
      <Button
        compact
        kind={follow === 'none' ? 'filled' : 'outlined'}
        busy={running === action}
        disabled={running !== undefined}
        onClick={() => run(action, question)}
      >
        {follow === 'none' && followsYou ? t.back : t[follow]}
      </Button>
      <MessageButton userId={profile.user.id} />
      {followsYou && follow !== 'following' && <p>{t.followsYou}</p>}
    </div>
  )
}

interface ProfileMenuProps extends RelationActions {
  user: UserSummary
  relationship: Relationship
}

/** The rarer actions, behind a button in the bar. */
export function ProfileMenu({ user, relationship, running, run }: ProfileMenuProps) {
  const t = useTexts(actionTexts)
  const { showActionSheet } = useDialogs()
  const report = useReport()
  // Always asks first, naming the member in the explanation of what a block does.
  const block = () =>
    run('block', { title: t.blockTitle, message: t.blockMeans(user.displayName), confirm: t.block })
  // The sheet answers with the chosen function instead of running it, so the block question or the
  // report starts only after the sheet has given its answer.
  const choose = async () => {
    const actions: SheetAction<() => unknown>[] = [report({ target: 'user', id: user.id })]
    // A member who is already blocked can still be reported; the unblock button stands on the page
    // itself.
    if (!relationship.blockedByYou)
      actions.push({ icon: Ban, label: t.block, value: block, destructive: true })
    const act = await showActionSheet(t.more, actions)
    await act?.()
  }
  return (
    <IconButton icon={EllipsisVertical} label={t.more} disabled={running !== undefined} onClick={choose} />
  )
}
