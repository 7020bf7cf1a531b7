/*
 * Keeps the member's chosen reaction in the local store of the account, and derives from it what a
 * tap sends. `ChosenReaction` loads the choice and writes a new one; `quickReactionProvider`
 * watches it together with the state of Tavo+, so a change of either reaches the button.
 */
import { LocalStorageUnavailable } from '@/core/errors/user_facing_error'
import { apiName, findByApiName } from '@/core/network/api_enum'
import { localStoreProvider } from '@/core/storage/account_stores'
import type { LocalStore } from '@/core/storage/local_store'
import { LoadedValue } from '@/core/values/loaded_value'
import { hasActiveTavoPlusProvider } from '@/features/subscriptions/presentation/tavo_plus'
import { controllerProvider, type Loaded, provider } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { type LiveReaction, liveReactions, reactionsFor } from '../domain/reaction'

const entry = 'durable:live-reaction-selection'

/** What the member has chosen. An earlier app may not know the choice of a later one. */
class ChosenReaction extends LoadedValue<LiveReaction> {
  constructor(private readonly store: LocalStore) {
    // Nothing kept and a name that is not known both end as the heart, so a load that succeeds has
    // a value.
    super(async () => findByApiName(liveReactions, (await store.read(entry))?.reaction) ?? 'heart')
  }

  async choose(reaction: LiveReaction) {
    try {
      await this.store.write(entry, { reaction: apiName(reaction) }, { durable: true })
    } catch (error) {
      throw error instanceof FileError ? new LocalStorageUnavailable(error.message, { cause: error }) : error
    }
    // Learned only after the write: if that fails, the choice before it stays in force.
    this.learn(() => reaction)
  }
}

export const chosenReactionProvider = controllerProvider(
  'chosenReaction',
  ref => {
    const chosen = new ChosenReaction(ref.watch(localStoreProvider))
    void chosen.refreshQuietly()
    return chosen
  },
  { keepAlive: true },
)

/** What a tap sends. Without Tavo+, a choice that needs it rests. */
export const quickReactionProvider = provider('quickReaction', (ref): Loaded<LiveReaction> => {
  // Until there is a value, the rest of the state is passed on, so that the button can show that
  // it is busy or offer to load again.
  const { value, ...state } = ref.watch(chosenReactionProvider)
  if (!value) return state
  const offered = reactionsFor(ref.watch(hasActiveTavoPlusProvider))
  // Only the answer changes here, not what is kept: a rose becomes a heart without Tavo+, and is a
  // rose again once Tavo+ is back.
  return { ...state, value: offered.includes(value) ? value : 'heart' }
})
