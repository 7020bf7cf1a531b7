import { LocalStorageUnavailable } from '@/core/errors/user_facing_error'
import { apiName, findByApiName } from '@/core/network/api_enum'
import { localStoreProvider } from '@/core/storage/account_stores'
import { hasActiveTavoPlusProvider } from '@/features/subscriptions/presentation/tavo_plus'
import { asyncProvider, type Loaded, provider } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { type LiveReaction, liveReactions, reactionsFor } from '../domain/reaction'

const entry = 'durable:live-reaction-selection'

/** What the member has chosen. An earlier app may not know the choice of a later one. */
export const chosenReactionProvider = asyncProvider(
  'chosenReaction',
  async ref => {
    const kept = await ref.watch(localStoreProvider).read(entry)
    return findByApiName(liveReactions, kept?.reaction) ?? 'heart'
  },
  { keepAlive: true },
)

/** What a tap sends. Without Tavo+, a choice that needs it rests. */
export const quickReactionProvider = provider('quickReaction', (ref): Loaded<LiveReaction> => {
  const { value, ...state } = ref.watch(chosenReactionProvider)
  if (!value) return state
  const offered = reactionsFor(ref.watch(hasActiveTavoPlusProvider))
  return { ...state, value: offered.includes(value) ? value : 'heart' }
})

export const chooseReactionProvider = provider('chooseReaction', ref => async (reaction: LiveReaction) => {
  try {
    await ref.read(localStoreProvider).write(entry, { reaction: apiName(reaction) }, { durable: true })
  } catch (error) {
    throw error instanceof FileError ? new LocalStorageUnavailable(error.message, { cause: error }) : error
  }
  ref.invalidate(chosenReactionProvider)
})
