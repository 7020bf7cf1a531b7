/*
 * Shows an error in the shape of the page that broke, so that a popup stays a dialog and a sheet
 * stays a sheet. All shapes share one way to try again, and the page's kind alone picks between
 * them.
 */
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useScope } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { Button } from '../widgets/button/button'
import { Dialog } from '../widgets/dialogs/dialog'
import { SheetPage } from '../widgets/dialogs/sheet_page'
import { ErrorRetry } from '../widgets/states/states'
import { TopBar } from '../widgets/top_bar/top_bar'

const brokenTexts = texts({
  en: { close: 'Close', retry: 'Retry' },
  ru: { close: 'Закрыть', retry: 'Повторить' },
})

/** In the place of whatever a page could not draw: everything else of the app lives on. */
export function BrokenPage({ error, retry }: { error: unknown; retry: () => void }) {
  const l10n = useLocalizations()
  const t = l10n.of(brokenTexts)
  const scope = useScope()
  const { nav, page } = usePage()
  const tryAgain = () => {
    // The scope is mended before `retry`, so that the page is drawn again from a mended scope.
    scope.mend()
    retry()
  }
  // A dialog has no top bar to leave by, so it brings its own button to close it.
  if (page.kind === 'popup')
    return (
      <Dialog title={userFacingMessage(l10n, error)}>
        <Button kind="text" onClick={() => nav.close(page)}>
          {t.close}
        </Button>
        <Button kind="text" onClick={tryAgain}>
          {t.retry}
        </Button>
      </Dialog>
    )
  const state = <ErrorRetry error={error} onRetry={tryAgain} />
  if (page.kind === 'sheet') return <SheetPage>{state}</SheetPage>
  return (
    <>
      <TopBar />
      {state}
    </>
  )
}
