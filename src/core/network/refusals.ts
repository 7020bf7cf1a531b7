import { Events } from '@/core/events'
import { provider } from '@/platform/container/container'

/** The codes of all that the service refuses on this phone: some say what it thinks of the member by now. */
export const refusalsProvider = provider('refusals', () => new Events<unknown>(), { keepAlive: true })
