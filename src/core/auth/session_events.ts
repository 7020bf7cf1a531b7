import { provider } from '@/platform/container/container'
import { Events } from '../events'
import { sessionGenerationProvider } from './session'

/** What happens in one session, for whoever listens there: the next one hears nothing of it. */
export const sessionEvents = <E>(name: string) =>
  provider(
    name,
    ref => {
      ref.watch(sessionGenerationProvider)
      return new Events<E>()
    },
    { keepAlive: true },
  )
