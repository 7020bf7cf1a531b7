// A button that opens the emoji picker, for the figures of ../emoji.ts.
import '@/app/theme/theme.css'
import { createRoot } from 'react-dom/client'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useEmojiPicker } from '@/app/widgets/emoji/use_emoji_picker'
import { readAhead } from '@/app/widgets/late/late'
import { appLocaleProvider } from '@/core/l10n/localizations'
import { createScope, override } from '@/platform/container/container'
import { ScopeProvider } from '@/platform/container/react'
import { Navigator } from '@/platform/navigation/navigator'
import { route } from '@/platform/navigation/page'
import { Stack } from '@/platform/navigation/stack'

function Writer() {
  // Both buttons open something over the page, the picker and a menu with a single choice. What is
  // picked goes nowhere: the callback is empty, and the menu's result is dropped.
  const pickEmoji = useEmojiPicker()
  const { showChoice } = useDialogs()
  return (
    <>
      <button type="button" onClick={() => pickEmoji(() => {})}>
        Emoji
      </button>
      <button type="button" onClick={() => showChoice('Menu', [{ label: 'One', value: 1 }], 1)}>
        Menu
      </button>
    </>
  )
}

// The app, too, has read the picker's file before most members reach for it.
window.filesRead = readAhead()

declare global {
  interface Window {
    /**
     * Kept on the window so that a script outside this module can await the reading before it
     * presses a button.
     */
    filesRead: Promise<void>
  }
}

/**
 * One route is enough, since the page never leaves "/". Any other address would show nothing.
 */
const nav = new Navigator({
  routes: [route('/', () => <Writer />)],
  notFound: () => null,
  redirect: () => undefined,
})
/**
 * A fixed language, so the figures do not depend on that of the browser.
 */
const scope = createScope({ overrides: [override(appLocaleProvider, () => 'en')] })

createRoot(document.getElementById('root')!).render(
  <ScopeProvider scope={scope}>
    <Stack nav={nav} />
  </ScopeProvider>,
)
