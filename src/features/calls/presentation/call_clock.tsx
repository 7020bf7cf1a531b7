import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import { useRunningTime } from '@/core/use_running_time'

/** How long both have talked. */
export const CallClock = ({ since }: { since: Date }) => (
  <time>{formatMinutesSeconds(useRunningTime(since))}</time>
)
