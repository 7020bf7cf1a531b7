/*
 * Refuses a video over the limit, which is kept in milliseconds but told in seconds.
 */
import { UserFacingError } from '@/core/errors/user_facing_error'
import { countedRefusals } from '@/core/l10n/counted_refusals'
import type { AppLocalizations } from '@/core/l10n/localizations'

export class VideoTooLong extends UserFacingError {
  override readonly name = 'VideoTooLong'

  constructor(readonly maxMs: number) {
    super(`longer than ${maxMs} ms`)
  }

  text(l10n: AppLocalizations) {
    // Rounded down, so that the text promises no more than the limit: 90500 becomes 90.
    return l10n.of(countedRefusals).videoLongerThan(Math.floor(this.maxMs / 1000))
  }
}
