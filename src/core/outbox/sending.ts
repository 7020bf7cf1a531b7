import { provider } from '@/platform/container/container'
import { sessionProvider } from '../auth/session'
import { tokenStorageProvider } from '../auth/token_storage'
import { reporter } from '../errors/reporter'
import { catchUpProvider } from '../realtime/catch_up'
import { outboxesProvider } from './outboxes'
import { ownOutboxProvider, ownParcelsProvider } from './own_outbox'

/** A duty: whatever was sent goes out, whatever the member looks at, and whoever uses the phone meanwhile. */
export const sendingProvider = provider('sending', ref => {
  const session = ref.watch(sessionProvider)
  const outboxes = ref.watch(outboxesProvider)
  if (session.phase === 'restoring') return outboxes.stop()
  // Read anew for this session: nobody looks at what belonged to the last one, and nothing is written there any more.
  ref.read(ownParcelsProvider)
  const outbox = ref.read(ownOutboxProvider)
  const userId = session.phase === 'signedIn' ? session.userId : undefined
  const saved =
    session.phase === 'signedIn' ? ref.read(tokenStorageProvider).savedAccountIds : session.savedAccountIds
  outboxes
    .follow(new Set([...saved, ...(userId === undefined ? [] : [userId])]), userId)
    .catch(error => reporter.reportError(error, 'what waits to be sent'))
  if (userId !== undefined) ref.listen(catchUpProvider, () => outbox.hurry())
})
