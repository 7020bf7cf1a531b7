import { useEffect, useEffectEvent, useRef } from 'react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { sessionUserIdProvider } from '@/core/auth/session'
import type { Json } from '@/core/json'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { apiName } from '@/core/network/api_enum'
import { watchWaiting } from '@/core/outbox/own_outbox'
import { localStoreProvider } from '@/core/storage/account_stores'
import { readNoted } from '@/core/storage/later_forms'
import type { LocalStore } from '@/core/storage/local_store'
import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { type LiveVisibility, liveVisibilities } from '../../domain/live_stream'
import { onAirOfProvider } from '../../finding/presentation/host_now'
import { hostingRepositoryProvider } from '../data/hosting_repository'
import { streamEndParcels } from './stream_ends'

export interface StreamPlan {
  readonly title: string
  readonly visibility: LiveVisibility
}

const noPlan: StreamPlan = { title: '', visibility: 'public' }
const place = 'live-plan'

/**
 * How the member wants to begin their stream. It stays until that is over, title and audience together: alone, the title
 * of a private stream would come back as one for everybody.
 */
class Planning extends Controller<StreamPlan> {
  constructor(private readonly store: Pick<LocalStore, 'note' | 'noted'>) {
    super(readNoted(store, place, readPlan) ?? noPlan)
  }

  readonly change = (change: Partial<StreamPlan>) => {
    this.state = { ...this.state, ...change }
    const { title, visibility } = this.state
    this.store.note(place, { title, visibility: apiName(visibility) })
  }

  readonly clear = () => {
    this.state = noPlan
    this.store.note(place, undefined)
  }
}

const readPlan = (json: Json): StreamPlan => ({
  title: json.text('title'),
  visibility: json.enum('visibility', liveVisibilities),
})

export const streamPlanProvider = controllerProvider(
  'streamPlan',
  ref => new Planning(ref.watch(localStoreProvider)),
  { keepAlive: true },
)

const openTexts = texts({
  en: {
    isOpen: "Your last stream hasn't ended yet",
    public: 'It is open to everyone. End it and start a private one?',
    inviteOnly: 'It is private. End it and start one for everyone?',
    end: 'End it',
  },
  ru: {
    isOpen: 'Ваш прошлый эфир ещё не завершён',
    public: 'Он для всех. Завершить его и начать закрытый?',
    inviteOnly: 'Он закрытый. Завершить его и начать эфир для всех?',
    end: 'Завершить',
  },
})

/** The member's own stream, if it is still open at the service, and its end isn't on the way there. */
const openStreamProvider = provider('openStream', ref => {
  const myId = ref.watch(sessionUserIdProvider) ?? ''
  const stream = ref.watch(onAirOfProvider(myId), ({ value }) => value)
  const ends = watchWaiting(ref, streamEndParcels)
  const isOver = !ends || ends.some(({ content }) => content.streamId === stream?.id && !content.isUnused)
  return stream?.host.id === myId && !isOver ? stream : undefined
})

/**
 * The service goes on with a stream that is still open, whatever it is asked for. It is shown as it is, and who wants
 * another audience ends it first.
 */
export function useOpenStream(isPreparing: boolean) {
  const t = useTexts(openTexts)
  const { showConfirmDialog } = useDialogs()
  const scope = useScope()
  const onAir = onAirOfProvider(useWatch(sessionUserIdProvider) ?? '')
  const open = useWatch(openStreamProvider)
  const plan = useWatch(streamPlanProvider)
  const { change } = useOperations(streamPlanProvider)
  const found = useRef(plan)
  const shown = useRef<string>(undefined)
  const show = useEffectEvent(() => {
    // Members who have changed their plan meanwhile are asked when they begin.
    if (!open || !isPreparing || shown.current === open.id || plan !== found.current) return
    shown.current = open.id
    change({ title: open.title, visibility: open.visibility })
  })
  useEffect(() => {
    if (open) show()
  }, [open])
  /** Whether a stream for this audience may begin. `isAgain`: the last attempt may have met an open one. */
  return async (visibility: LiveVisibility, { isAgain = false } = {}) => {
    const isKnown = 'value' in scope.read(onAir) && !(isAgain && visibility === 'inviteOnly')
    if (!isKnown) await scope.read(onAir.controller).refreshQuietly()
    const open = scope.read(openStreamProvider)
    if (!open || open.visibility === visibility) return true
    const question = { title: t.isOpen, message: t[open.visibility], confirm: t.end }
    if (!(await showConfirmDialog(question))) return false
    await scope.read(hostingRepositoryProvider).end(open.id, undefined, { closing: true })
    return true
  }
}
