import { provider, type Ref } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { after } from '@/platform/time/timers'
import { Turns } from '@/platform/time/turns'
import { sessionUserIdProvider } from '../auth/session'
import { Backoff } from '../backoff'
import { type FeedbackAction, feedbackProvider } from '../errors/feedback'
import { reporter } from '../errors/reporter'
import { UserFacingError, userFacingMessage } from '../errors/user_facing_error'
import { localizationsProvider } from '../l10n/localizations'
import { texts } from '../l10n/texts'
import { navigationLocationProvider } from '../navigation/navigation_location'
import { pendingOpeningProvider } from '../navigation/pending_opening'
import { isReopened } from './outbox'
import { outboxProvider } from './outboxes'
import type { Parcel, ParcelKind } from './parcel'
import { nobody } from './sent_folders'

/** In milliseconds: how long somebody waits for what the service is to hear. */
const patience = 5_000

const outboxTexts = texts({
  en: {
    open: 'Open',
    notSent: (thing: string) => `Not sent: ${thing}.`,
    delayed: (thing: string) => `Not sent yet: ${thing}. We will send it as soon as we can.`,
    takeBack: "Don't send",
    notTakenBack: (thing: string) => `Couldn't delete: ${thing}. Others may still see it.`,
  },
  ru: {
    open: 'Открыть',
    notSent: thing => `Не отправлено: ${thing}.`,
    delayed: thing => `Пока не отправлено: ${thing}. Отправим, как только получится.`,
    takeBack: 'Не отправлять',
    notTakenBack: thing => `Не удалось удалить: ${thing}. Другие могут это видеть.`,
  },
})

/**
 * What waits in the outbox of the member who is signed in, the oldest first. Undefined until it has been read from the
 * phone: whoever shows what is without what is wanted shows the past.
 */
export const ownParcelsProvider = provider('ownParcels', (ref): readonly Parcel[] | undefined => {
  const outbox = outboxProvider(ref.watch(sessionUserIdProvider) ?? nobody)
  const parcels = ref.watch(outbox)
  return ref.watch(outbox.controller).isKnown ? parcels : undefined
})

/** A kind, as far as it tells what its parcels hold. */
type KindOf<Content> = Pick<ParcelKind<Content>, 'name' | 'read'>

/** The parcels of one kind that are on their way, without refused ones. */
export const waitingOf = <Content>({ name }: KindOf<Content>, parcels: readonly Parcel[]) =>
  parcels.filter((each): each is Parcel<Content> => each.kind === name && !each.failure)

/** The same of the member who is signed in. Undefined until they are known. */
export const watchWaiting = <Content>(
  ref: Ref,
  kind: KindOf<Content>,
): readonly Parcel<Content>[] | undefined =>
  ref.watch(ownParcelsProvider, parcels => parcels && waitingOf(kind, parcels))

/**
 * The outbox of the member who is signed in. They hear how things end, wherever they are by then, or when they are back:
 * what the service refused, with the way to where it stands again.
 */
export const ownOutboxProvider = provider(
  'ownOutbox',
  ref => {
    const userId = ref.watch(sessionUserIdProvider)
    const outbox = ref.watch(outboxProvider(userId ?? nobody).controller)
    if (userId === undefined) return outbox
    const lifecycle = ref.watch(lifecycleProvider)
    const l10n = () => ref.read(localizationsProvider)
    const endOf = (parcel: Parcel) => ref.read(outbox.kindOf(parcel).end)
    const inWords = (parcel: Parcel) => l10n().of(outbox.kindOf(parcel).counted)(1)

    /** The button that leads there. Undefined for whoever is there already. */
    const wayTo = (location: string | undefined): FeedbackAction | undefined => {
      if (location === undefined || ref.read(navigationLocationProvider) === location) return undefined
      const run = () => ref.read(pendingOpeningProvider).open(location, { userId, isOver: true })
      return { label: l10n().of(outboxTexts).open, run }
    }
    /** What its member has taken back to change it, and then left, doesn't go out by itself any more. */
    const remind = async (parcel: Parcel) => {
      const way = wayTo((await endOf(parcel).refused(parcel))?.location)
      if (way && ref.isCurrent)
        await ref.read(feedbackProvider).show(l10n().of(outboxTexts).notSent(inWords(parcel)), way)
    }

    const delayed = new Set<string>()
    ref.onDispose(
      outbox.delayed.listen(parcel => {
        // Things whose arrival is told in words show nowhere until then, so their delay is told, too.
        const { arrivedText, isUnseen } = outbox.kindOf(parcel)
        if (isReopened(parcel.failure)) return void remind(parcel)
        if (!arrivedText || delayed.has(parcel.id)) return
        delayed.add(parcel.id)
        const t = l10n().of(outboxTexts)
        const takeBack = isUnseen ? { label: t.takeBack, run: () => outbox.withdraw(parcel.id) } : undefined
        void ref.read(feedbackProvider).show(t.delayed(inWords(parcel)), takeBack)
      }),
    )
    ref.onDispose(outbox.recalled.listen(({ parcel, outcome }) => endOf(parcel).recalled?.(parcel, outcome)))
    ref.onDispose(
      outbox.delivered.listen(({ parcel, outcome, asked }) => {
        endOf(parcel).arrived?.(parcel, outcome, asked)
        const { arrivedText } = outbox.kindOf(parcel)
        if (arrivedText) void ref.read(feedbackProvider).show(l10n().of(arrivedText))
      }),
    )

    let last = { toldAt: 0, end: () => {} }
    /** Settles when the message is gone, and what it tells of is noted as told. */
    const say = async (isTold: Promise<unknown>, text: string, action?: FeedbackAction) => {
      const isOver = new Promise<void>(done => {
        last = { toldAt: Date.now(), end: done }
      })
      await Promise.all([isTold, Promise.race([ref.read(feedbackProvider).show(text, action), isOver])])
    }
    const tell = async (parcel: Parcel) => {
      const { id, failure, isWithdrawn } = parcel
      const t = l10n().of(outboxTexts)
      if (isWithdrawn) return say(outbox.markTold(id), t.notTakenBack(inWords(parcel)))
      const refused = await endOf(parcel).refused(parcel)
      // Somebody else has the phone by now. Its member hears of it when they are back.
      if (!ref.isCurrent) return
      // In the same moment as the message, for the page may end in the next.
      const isSettled = !refused || refused.stays ? outbox.markTold(id) : outbox.withdraw(id)
      if (!refused) return isSettled
      const text = refused.text
        ? l10n().of(refused.text)
        : `${t.notSent(inWords(parcel))} ${userFacingMessage(l10n(), failure)}`
      await say(isSettled, text, wayTo(refused.location))
    }
    const pauses = new Backoff([2_000, 5_000, 15_000, 60_000])
    ref.onDispose(() => pauses.stop())
    /** The ids of refused parcels for which it could not be found out where they stand again. */
    const later = new Set<string>()
    /** A refused parcel of which the member has not heard. Told while the app is in front, or they would miss it. */
    const untold = () =>
      ref.isCurrent && lifecycle.state === 'resumed'
        ? [...outbox.withdrawn, ...outbox.state].find(
            ({ id, failure, isTold }) => failure && !isTold && !later.has(id),
          )
        : undefined
    const turns = new Turns()
    /** Tells of one failure after the other: a new message takes the place of the last. */
    const look = (): Promise<void> => {
      // Whoever has sent something since the last message has seen that, and needs the words that were refused now.
      if (Number(untold()?.sentAt) > last.toldAt) last.end()
      return turns.take('message', async () => {
        const parcel = untold()
        if (!parcel) return
        try {
          await tell(parcel)
          pauses.succeeded()
        } catch (error) {
          if (error instanceof UserFacingError)
            reporter.recordMessage(`${parcel.kind} not told yet: ${error}`)
          else reporter.reportError(error, `not told yet: ${parcel.kind}`)
          later.add(parcel.id)
          void pauses.pause().then(() => {
            later.clear()
            void look()
          })
        }
      })
    }
    ref.onDispose(lifecycle.listen(look))
    ref.listen(ownParcelsProvider, look)
    void look()
    return outbox
  },
  { keepAlive: true },
)

/** Hurries the outbox, and settles when that is done for which somebody waits, or when they have waited long enough. */
export async function hurryUntil(ref: Ref, isDone: () => boolean): Promise<void> {
  if (isDone()) return
  const outbox = outboxProvider(ref.read(sessionUserIdProvider) ?? nobody)
  ref.read(outbox.controller).hurry()
  await new Promise<void>(done => {
    const end = () => {
      cancel()
      stop()
      done()
    }
    const cancel = after(patience, end)
    const stop = ref.listen(outbox, () => isDone() && end())
  })
}

/**
 * What would be lost if the signed-in member left this phone now, as in "2 messages, 1 post"; empty when there is nothing.
 * What they take back is brought to its end before, if that can be.
 */
export const unfinishedProvider = provider('unfinished', ref => async () => {
  const outbox = ref.read(ownOutboxProvider)
  // Whoever can't read what waits may leave all the same.
  await outbox.restored().catch(() => {})
  await hurryUntil(ref, () => outbox.withdrawn.every(each => each.failure))
  const inWords = (parcels: readonly Parcel[]) => {
    const counts = new Map<ParcelKind['counted'], number>()
    for (const { counted } of parcels.map(outbox.kindOf)) counts.set(counted, (counts.get(counted) ?? 0) + 1)
    const l10n = ref.read(localizationsProvider)
    return Array.from(counts, ([counted, count]) => l10n.of(counted)(count)).join(', ')
  }
  return { notSent: inWords(outbox.state), notTakenBack: inWords(outbox.withdrawn) }
})
