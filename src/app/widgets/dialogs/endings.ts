import { useCallback } from 'react'
import { Controller, controllerProvider } from '@/platform/container/container'
import { useScope } from '@/platform/container/react'
import { askBeforeLeaving } from '@/platform/page/leaving'
import type { Question } from './confirm_dialog'
import { useDialogs } from './use_dialogs'

type Ask = () => Question

/**
 * What the member does with others: a call, or what those watch. It ends when they do something else that needs this
 * phone, or its account.
 */
class Endings extends Controller<readonly Ask[]> {
  /**
   * `question`: asked before that; before the page closes, the browser asks. Returns what to call when there is nothing
   * left to end.
   */
  readonly add = (question: Ask) => {
    const stopAsking = askBeforeLeaving()
    const end = new AbortController()
    const ask = () => ({ ...question(), withdrawn: end.signal })
    this.state = [...this.state, ask]
    return () => {
      stopAsking()
      end.abort()
      this.state = this.state.filter(each => each !== ask)
    }
  }
}

export const endingsProvider = controllerProvider('endings', () => new Endings([]), { keepAlive: true })

/** Asks before something ends by what the member is about to do. Gives whether they go on. */
export function useMayEnd() {
  const scope = useScope()
  const { showConfirmDialog } = useDialogs()
  return useCallback(async () => {
    for (const ask of scope.read(endingsProvider)) if (!(await showConfirmDialog(ask()))) return false
    return true
  }, [scope, showConfirmDialog])
}
