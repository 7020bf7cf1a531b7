import type { Question } from '@/app/widgets/dialogs/confirm_dialog'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { useOperations, useWatch } from '@/platform/container/react'
import { isRestOfDoubleTap } from '@/platform/touch/double_tap'
import type { RelationAction } from '../data/relations'
import { peopleActionsProvider } from './people_actions'

/** What a view can do to the relation with one member. */
export interface RelationActions {
  /** The action that is under way, wherever it was started: until it ends, `run` does nothing. */
  readonly running?: RelationAction | undefined
  /** Runs an action after a press. Asks `question` first, if there is one, and tells the member of a failure. */
  readonly run: (action: RelationAction, question?: Question) => unknown
}

export function useRelationActions(userId: string): RelationActions {
  const actions = useOperations(peopleActionsProvider)
  const running = useWatch(peopleActionsProvider, all => all.get(userId))
  const { runUserAction } = useUserActions()
  const { showConfirmDialog } = useDialogs()
  const run: RelationActions['run'] = async (action, question) => {
    if (isRestOfDoubleTap() || (question && !(await showConfirmDialog(question)))) return
    await runUserAction(() => actions.run(action, userId))
  }
  return { running, run }
}
