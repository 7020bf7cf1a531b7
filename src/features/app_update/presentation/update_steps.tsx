import { Button } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import type { NewerBuild } from '../domain/app_update'
import {
  roleOfStatus,
  type UpdateActions,
  UpdateProgress,
  updateAction,
  useUpdateStatus,
} from './update_status'
import styles from './update_steps.module.css'
import { updateTexts } from './update_texts'

/** The update on a page of its own: how far it is, and the button for the next step. */
export function UpdateSteps({ update, actions }: { update: NewerBuild; actions: UpdateActions }) {
  const t = useTexts(updateTexts)
  const status = useUpdateStatus(update)
  const action = updateAction(update, actions)
  return (
    <div className={styles.steps}>
      <p role={roleOfStatus(update)}>{status}</p>
      {(update.phase === 'downloading' || update.phase === 'installing') && (
        <UpdateProgress update={update} label={status} />
      )}
      {action && <Button onClick={action.run}>{t[action.label]}</Button>}
    </div>
  )
}
