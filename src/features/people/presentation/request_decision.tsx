/*
 * Draws the two answers to a follow request as icon buttons, accept and decline. It keeps no state
 * of its own; the caller says through `running` what is under way and gets the choice through
 * `run`.
 */
import { Check, X } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { RelationActions } from './use_relation_actions'

const decisionTexts = texts({
  en: { accept: 'Accept', decline: 'Decline' },
  ru: { accept: 'Принять', decline: 'Отклонить' },
})

/** What a member can answer to a follow request. */
export function RequestDecision({ running, run }: RelationActions) {
  const t = useTexts(decisionTexts)
  // Any running action disables both buttons, so a request can't be accepted and declined at once.
  // Only the button whose action runs shows as busy.
  const isBusy = running !== undefined
  return (
    <div style={{ display: 'flex', gap: 8 }}>
      <Button
        compact
        icon={<Check />}
        title={t.accept}
        aria-label={t.accept}
        busy={running === 'approveRequest'}
        disabled={isBusy}
        onClick={() => run('approveRequest')}
      />
      <Button
        compact
        kind="outlined"
        icon={<X />}
        title={t.decline}
        aria-label={t.decline}
        busy={running === 'declineRequest'}
        disabled={isBusy}
        onClick={() => run('declineRequest')}
      />
    </div>
  )
}
