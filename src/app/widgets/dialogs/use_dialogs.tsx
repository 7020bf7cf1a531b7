import { Circle, CircleDot, type LucideIcon } from 'lucide-react'
import { type ComponentProps, type ReactNode, useMemo } from 'react'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { provider } from '@/platform/container/container'
import type { Navigator } from '@/platform/navigation/navigator'
import type { Page } from '@/platform/navigation/page'
import { usePage } from '@/platform/navigation/use_page'
import { Button } from '../button/button'
import { ActionList, ActionSheet, type SheetAction } from './action_sheet'
import { ConfirmDialog, type Question } from './confirm_dialog'
import { Dialog } from './dialog'
import { AppSheetHeader, SheetPage } from './sheet_page'

/** What a screen asks the member. */
export function useDialogs() {
  const { nav, page } = usePage()
  return useMemo(() => dialogsOver(nav, page), [nav, page])
}

/**
 * For what is no part of a page: an invitation, a notice. It asks over whatever is open, and not at all while nothing
 * is.
 */
export const dialogsAbovePagesProvider = provider(
  'dialogsAbovePages',
  ref => () => {
    const nav = ref.read(openPagesProvider)()
    return nav && dialogsOver(nav, 'outside')
  },
  { keepAlive: true },
)

/** Each answer comes as a promise: of nothing when it was dismissed. */
function dialogsOver(nav: Navigator, page: Page | 'outside') {
  /** `build` gets what closes the sheet with an answer. */
  const showAppSheet = <T,>(
    build: (close: (answer?: T) => void) => ReactNode,
    size?: Pick<ComponentProps<typeof SheetPage>, 'isTall'>,
  ) => {
    const show = (sheet: Page<T>) => (
      <SheetPage {...size}>{build(answer => nav.close(sheet, answer))}</SheetPage>
    )
    return nav.open<T>('sheet', show, page)
  }

  /** `name`: of the button that opens it. `above`: what can be set there, and leaves it open. */
  const showActionSheet = <T,>(name: string, actions: readonly SheetAction<T>[], above?: ReactNode) =>
    showAppSheet<T>(close => (
      <>
        {above}
        <ActionSheet name={name} actions={actions} choose={close} />
      </>
    ))

  /** One of a few, of which one is in force. */
  const showChoice = <T extends { label: string; value: unknown }>(
    question: string,
    options: readonly T[],
    current: T['value'] | undefined,
  ) =>
    showAppSheet<T>(close => {
      const actions = options.map(option => {
        const isCurrent = option.value === current
        return {
          icon: isCurrent ? CircleDot : Circle,
          label: option.label,
          value: option,
          current: isCurrent,
        }
      })
      return (
        <>
          <AppSheetHeader title={question} />
          <ActionList actions={actions} choose={close} />
        </>
      )
    })

  /** True only when the member confirmed. */
  const showConfirmDialog = async (question: Question) => {
    const answer = await nav.open<boolean>(
      'popup',
      dialog => <ConfirmDialog {...question} answer={agreed => nav.close(dialog, agreed)} />,
      page,
    )
    return answer === true
  }

  /** Something to read, and the button that closes it. */
  const showMessageDialog = (title: string, message: string, understood: string, icon?: LucideIcon) =>
    nav.open(
      'popup',
      dialog => (
        <Dialog title={title} message={message} {...(icon && { icon })}>
          <Button kind="text" onClick={() => nav.close(dialog)}>
            {understood}
          </Button>
        </Dialog>
      ),
      page,
    )

  return { showAppSheet, showActionSheet, showChoice, showConfirmDialog, showMessageDialog }
}
