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
 * For questions that belong to no page, such as an invitation. They open over whatever page is open, and not at all
 * while there is none.
 */
export const dialogsAbovePagesProvider = provider(
  'dialogsAbovePages',
  ref => () => {
    const nav = ref.read(openPagesProvider)()
    return nav && dialogsOver(nav, 'outside')
  },
  { keepAlive: true },
)

/** Each function returns a promise of the member's answer: undefined when they dismissed the question. */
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

  /** `name`: that of the button that opens the sheet. `above`: settings over the list, which leave the sheet open. */
  const showActionSheet = <T,>(name: string, actions: readonly SheetAction<T>[], above?: ReactNode) =>
    showAppSheet<T>(close => (
      <>
        {above}
        <ActionSheet name={name} actions={actions} choose={close} />
      </>
    ))

  /** Asks for one of a few options, of which `current` is in force. */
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

  /** Shows something to read, with a button that closes it. */
  const showMessageDialog = (title: string, message: ReactNode, understood: string, icon?: LucideIcon) =>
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
