import { Events } from '@/core/events'
import { provider } from '@/platform/container/container'

/** Told when the member taps the tab that is open already: the way back to its top. */
export const homeTabProvider = provider('homeTab', () => new Events<void>(), { keepAlive: true })
