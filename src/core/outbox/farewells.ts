import { provider, type Ref } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { sessionUserIdProvider } from '../auth/session'
import { hurryUntil, ownOutboxProvider } from './own_outbox'
import type { ParcelKind } from './parcel'
import { nobody } from './sent_folders'

/**
 * The end of something that others see or hear, or wait for: a stream, a call. It is sent like all that leaves a
 * member's hands, whatever becomes of their line, their page or their session.
 */
export function farewells<Content>(ref: Ref, kind: ParcelKind<Content, unknown>) {
  const userId = ref.watch(sessionUserIdProvider) ?? nobody
  const outbox = ref.watch(ownOutboxProvider)
  const courier = ref.watch(kind.courier(userId))
  const lifecycle = ref.watch(lifecycleProvider)
  const isWaiting = () => outbox.state.some(each => each.kind === kind.name && !each.failure)

  /** Settles when the service has heard it, and fails with its refusal. */
  const say = async (content: Content): Promise<void> => {
    const id = crypto.randomUUID()
    const parcel = { id, kind: kind.name, line: id, sentAt: new Date(), content, files: {} }
    const sayNow = async () => void (await courier(parcel, async () => undefined))
    if (lifecycle.state === 'frozen')
      try {
        // The page may be gone before the phone has stored anything.
        return await sayNow()
      } catch {
        // If the page is still there, the farewell is sent as always.
      }
    const outcome = outbox.outcomeOf(id)
    try {
      await outbox.add(kind, content, { id, line: id })
    } catch {
      // The phone is full, or the member is just leaving it.
      return sayNow()
    }
    await outcome
  }

  /** Settles when no farewell waits any more, or soon: what can't be said by then is said later. */
  const said = () => hurryUntil(ref, () => !isWaiting())
  return { say, said }
}

/** A refused farewell need not be kept: there is nothing left to end, or its sender says it again. */
export const farewellEnd = provider('farewellEnd', ref => ({
  refused({ id }: { id: string }) {
    void ref.read(ownOutboxProvider).drop(id)
    return undefined
  },
}))
