import { serviceClockProvider } from '@/core/network/service_clock'
import { accountList } from '@/core/paging/account_list'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { controllerFamily, family } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { liveRoomProvider } from '../../presentation/live_room'
import { type OrderRepository, orderRepositoryProvider } from '../data/order_repository'
import type { LiveRestriction, LiveViewer, MuteLength } from '../domain/restriction'

/** Whom the host trusts with the chat. */
class LiveModerators extends LoadedValue<readonly UserSummary[]> {
  constructor(
    private readonly streamId: string,
    private readonly service: OrderRepository,
    private readonly freed: () => void,
  ) {
    super(() => service.moderators(streamId))
  }

  readonly set = async (user: UserSummary, on: boolean) => {
    const isOther = ({ id }: UserSummary) => id !== user.id
    await this.act(
      `${on ? 'appoint' : 'dismiss'} ${user.id}`,
      () => this.service.setModerator(this.streamId, user.id, on),
      users => (on ? [...users.filter(isOther), user] : users.filter(isOther)),
    )
    if (on) this.freed()
  }
}

export const liveModeratorsProvider = controllerFamily('liveModerators', (ref, streamId: string) => {
  // Whoever becomes a moderator is free of all restrictions.
  const freed = () => ref.read(liveRestrictionsProvider(streamId).controller).upkeep.mayHaveChanged()
  return accountValue(ref, new LiveModerators(streamId, ref.watch(orderRepositoryProvider), freed))
})

/** Who may not write or watch. */
class LiveRestrictions extends LoadedValue<readonly LiveRestriction[]> {
  constructor(
    private readonly streamId: string,
    private readonly service: OrderRepository,
  ) {
    super(() => service.restrictions(streamId))
  }

  readonly mute = (userId: string, minutes: MuteLength) =>
    this.#do(`mute ${userId} ${minutes}`, () => this.service.mute(this.streamId, userId, minutes))

  readonly unmute = (userId: string) =>
    this.#do(`unmute ${userId}`, () => this.service.unmute(this.streamId, userId))

  readonly setBanned = (userId: string, on: boolean) =>
    this.#do(`${on ? 'ban' : 'let back'} ${userId}`, () => this.service.setBanned(this.streamId, userId, on))

  /** The service tells what has come of it. It is done, even if that can't be read. */
  async #do(name: string, send: () => Promise<void>) {
    await this.act(name, send, all => all)
    await this.refreshQuietly()
  }
}

export const liveRestrictionsProvider = controllerFamily('liveRestrictions', (ref, streamId: string) =>
  accountValue(ref, new LiveRestrictions(streamId, ref.watch(orderRepositoryProvider))),
)

/** Whether the member keeps order in a stream. */
export const isOrderKeptProvider = family('isOrderKept', (ref, streamId: string) =>
  ref.watch(liveRoomProvider(streamId), ({ value }) => value?.canModerateChat === true && !value.ended),
)

/** What those know who keep order in a stream; others know nothing. */
export const liveKeepingProvider = family('liveKeeping', (ref, streamId: string) => {
  if (!ref.watch(isOrderKeptProvider(streamId))) return {}
  const { value: moderators } = ref.watch(liveModeratorsProvider(streamId))
  const { value: all } = ref.watch(liveRestrictionsProvider(streamId))
  const now = ref.read(serviceClockProvider).now()
  const left = ({ until }: LiveRestriction) => (until ? until.getTime() - now : Number.POSITIVE_INFINITY)
  const restrictions = all?.filter(each => left(each) > 0)
  // A mute ends by itself.
  const next = Math.min(...(restrictions ?? []).map(left))
  if (Number.isFinite(next)) ref.onDispose(after(next, () => ref.invalidateSelf()))
  return { moderators, restrictions }
})

const viewerCountProvider = family('liveViewerCount', (ref, streamId: string) =>
  ref.watch(liveRoomProvider(streamId), ({ value }) => value?.stream.viewers),
)

/**
 * In milliseconds: so long the audience stands still. Somebody comes or goes all the time in a crowd, and rows that have
 * just moved take no press.
 */
const stillness = 5_000

/** Who is in the audience, for those who keep order there. */
export const liveViewersProvider = controllerFamily('liveViewers', (ref, streamId: string) => {
  const service = ref.watch(orderRepositoryProvider)
  const viewers = accountList<LiveViewer>(ref, {
    keyOf: ({ user }) => user.id,
    fetchPage: cursor => service.viewers(streamId, cursor),
  })
  let movesAt = 0
  let stop = () => {}
  ref.onDispose(() => stop())
  ref.listen(viewerCountProvider(streamId), () => {
    stop()
    stop = after(Math.max(0, movesAt - performance.now()), () => {
      movesAt = performance.now() + stillness
      viewers.upkeep.mayHaveChanged()
    })
  })
  ref.listen(liveRestrictionsProvider(streamId), ({ value = [] }, before) => {
    // The same list is old, and only being read again: who was let back since may be among the viewers already.
    if (value === before?.value) return
    const banned = new Set(value.filter(({ kind }) => kind === 'ban').map(({ user }) => user.id))
    viewers.update(all => all.filter(({ user }) => !banned.has(user.id)))
  })
  return viewers
})
