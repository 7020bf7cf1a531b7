/*
 * Draws one button whose label, look and action follow from the relationship. It keeps no state:
 * `running` tells which action is under way, and a click only passes the chosen action to `run`. A
 * member who is blocked gets no button.
 */
import { Button } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Relationship } from '../domain/relationship'
import type { RelationActions } from './use_relation_actions'

/**
 * `none`, `following` and `requested` must keep the names of the follow states, because the label
 * is looked up with `t[follow]`.
 */
const followTexts = texts({
  en: {
    none: 'Follow',
    following: 'Following',
    requested: 'Requested',
    unfollow: 'Unfollow',
    cancel: 'Cancel the request',
  },
  ru: {
    none: 'Подписаться',
    following: 'Вы подписаны',
    requested: 'Запрос отправлен',
    unfollow: 'Отписаться',
    cancel: 'Отменить запрос',
  },
})

interface RelationshipFollowButtonProps extends RelationActions {
  relationship: Relationship
  /** Whether the button can also end a follow. */
  allowUnfollow?: boolean
}

/** Follows, or takes a request back, from the row of a list. */
export function RelationshipFollowButton({
  relationship: { follow, blockedByYou },
  allowUnfollow = false,
  running,
  run,
}: RelationshipFollowButtonProps) {
  const t = useTexts(followTexts)
  // The service would refuse a follow.
  if (blockedByYou) return null
  // Taking back a request is the same action as ending a follow, so `requested` leads to
  // `unfollow`, too.
  const action = follow === 'none' ? 'follow' : 'unfollow'
  // For a followed member without `allowUnfollow` the button is a mere label: plain text that
  // can't be pressed.
  const isFixed = follow === 'following' && !allowUnfollow
  return (
    <Button
      compact
      kind={isFixed ? 'text' : 'outlined'}
      title={follow === 'requested' ? t.cancel : undefined}
      busy={running === action}
      disabled={isFixed || running !== undefined}
      onClick={() => run(action)}
    >
      {follow === 'following' && allowUnfollow ? t.unfollow : t[follow]}
    </Button>
  )
}
