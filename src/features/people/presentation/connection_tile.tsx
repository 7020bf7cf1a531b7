/*
 * Draws one member of a connections list with the buttons that suit the list it stands in. The
 * caller passes the actions in, and the same running and run go to the follow button and to the
 * menu, so both see what is under way with this member. Choosing from the menu leads through an
 * action sheet to run, which gets the words for a confirmation along with the action.
 */
import { EllipsisVertical, UserMinus } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Connection } from '../domain/relationship'
import type { UserSummary } from '../domain/user_summary'
import styles from './connection_tile.module.css'
import { RelationshipFollowButton } from './relationship_follow_button'
import type { RelationActions } from './use_relation_actions'
import { UserTile } from './user_tile'

const removeTexts = texts({
  en: {
    more: 'More',
    remove: 'Remove',
    title: 'Remove follower?',
    message: (name: string) => `${name} will no longer follow you. They won't be notified.`,
  },
  ru: {
    more: 'Ещё',
    remove: 'Удалить',
    title: 'Удалить из подписчиков?',
    message: name => `Подписка ${name} на вас будет отменена. Уведомления об этом не будет.`,
  },
})

/**
 * Without ownList the row offers neither unfollowing nor removal; 'following' allows the first,
 * 'followers' adds the menu for the second.
 */
interface ConnectionTileProps extends Connection {
  /** Which of the signed-in member's own lists this row is in, if any. */
  ownList?: 'followers' | 'following' | undefined
  actions: RelationActions
}

/** A row among followers, or among those whom somebody follows. */
export function ConnectionTile({ user, relationship, ownList, actions }: ConnectionTileProps) {
  return (
    <UserTile
      user={user}
      trailingVaries
      trailing={
        <div className={styles.actions}>
          <RelationshipFollowButton
            relationship={relationship}
            allowUnfollow={ownList === 'following'}
            {...actions}
          />
          {ownList === 'followers' && <RemoveFollower user={user} {...actions} />}
        </div>
      }
    />
  )
}

function RemoveFollower({ user, running, run }: { user: UserSummary } & RelationActions) {
  const t = useTexts(removeTexts)
  const { showActionSheet } = useDialogs()
  const choose = async () => {
    // The value is a literal type through "as const", so the chosen action fits what run accepts.
    const action = await showActionSheet(t.more, [
      { icon: UserMinus, label: t.remove, value: 'removeFollower', destructive: true } as const,
    ])
    // Nothing runs when the sheet yields no choice.
    if (action) run(action, { title: t.title, message: t.message(user.displayName), confirm: t.remove })
  }
  return (
    <IconButton icon={EllipsisVertical} label={t.more} disabled={running !== undefined} onClick={choose} />
  )
}
