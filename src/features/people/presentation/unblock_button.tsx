/*
 * Draws a button that unblocks a member. A click hands `run` the action together with the texts of
 * a question that names the member, and the button is disabled while any action is running.
 */
import { Button } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '../domain/user_summary'
import type { RelationActions } from './use_relation_actions'

const unblockTexts = texts({
  en: {
    title: 'Unblock?',
    message: (name: string) =>
      `${name} will be able to find you and message you again. Follows won't come back on their own.`,
    confirm: 'Unblock',
  },
  ru: {
    title: 'Разблокировать?',
    message: name => `${name} снова сможет найти вас и написать. Подписки сами не вернутся.`,
    confirm: 'Разблокировать',
  },
})

interface UnblockButtonProps extends RelationActions {
  user: UserSummary
  compact?: boolean
}

export function UnblockButton({ user, compact = false, running, run }: UnblockButtonProps) {
  // `message` is a function of the name and has to be called first, so it is split from the plain
  // texts. The rest goes into the question as it is, and `confirm` also labels the button.
  const { message, ...question } = useTexts(unblockTexts)
  return (
    <Button
      kind="outlined"
      compact={compact}
      busy={running === 'unblock'}
      disabled={running !== undefined}
      onClick={() => run('unblock', { ...question, message: message(user.displayName), destructive: false })}
    >
      {question.confirm}
    </Button>
  )
}
