/*
 * Opens the address of a TestFlight release outside the app and turns a refusal into an error with
 * a localized text.
 */
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { openExternally } from '@/platform/page/external_links'
import type { TestFlightRelease } from '../domain/update_sources'

const testFlightTexts = texts({
  en: { unavailable: 'Could not open TestFlight. Try again.' },
  ru: { unavailable: 'Не удалось открыть TestFlight. Попробуйте ещё раз.' },
})

class TestFlightUnavailable extends UserFacingError {
  override readonly name = 'TestFlightUnavailable'

  text(l10n: AppLocalizations) {
    return l10n.of(testFlightTexts).unavailable
  }
}

export function openTestFlight({ url }: TestFlightRelease) {
  // The throw is synchronous, so a caller sees it directly from the call and has no promise to
  // wait for.
  if (!openExternally(url)) throw new TestFlightUnavailable()
}
