import { sessionProvider } from '@/core/auth/session'
import { present } from '@/core/json'
import { provider } from '@/platform/container/container'
import { tellWorker } from '@/platform/worker/worker_messages'

/** A duty: pictures that were shown to a member are there without a network, and leave the phone with the account. */
export const keptPicturesProvider = provider('keptPictures', ref => {
  const session = ref.watch(sessionProvider)
  if (session.phase === 'restoring') return
  void tellWorker(
    'picture owners',
    session.phase === 'signedIn'
      ? { current: session.userId }
      : present({ remaining: session.remainingIds && [...session.remainingIds] }),
  )
})
