import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { Interruptions } from '@/core/interruptions'
import type { Json } from '@/core/json'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { provider } from '@/platform/container/container'
import { sanctionNewsProvider } from '../data/moderation_events'
import { readSanction, type Sanction } from '../domain/sanction'
import { SanctionNotice } from './sanction_notice'

/**
 * A duty: a member hears of each sanction once, one after the other, over whatever is open. The service keeps its notice until it was seen,
 * and so it comes back if the page ends before that.
 */
export const sanctionNoticesProvider = provider('sanctionNotices', ref => {
  if (ref.watch(sessionUserIdProvider) === undefined) return
  const api = ref.watch(apiClientProvider)
  const waiting: Sanction[] = []
  const interruptions = new Interruptions()
  ref.onDispose(() => interruptions.dispose())
  /** For each sanction that was shown or waits for that, by id, whether the member has seen it. */
  const told = new Map<string, boolean>()

  const acknowledge = (id: string) =>
    api.send('DELETE', path`/moderation/me/notices/${id}`).catch(reportAs(`sanction ${id} not acknowledged`))
  const seen = (id: string) => {
    // A notice may tell this twice, when something has covered it in between.
    if (told.get(id)) return
    told.set(id, true)
    void acknowledge(id)
  }
  const tell = (sanction: Sanction) => {
    const { id } = sanction
    // The member has seen it, but the service has not heard of that yet.
    if (told.get(id)) return acknowledge(id)
    if (told.has(id)) return
    told.set(id, false)
    waiting.push(sanction)
    return interruptions.inTurn('sanction', () => (waiting.length > 0 ? show(waiting.shift()!) : undefined))
  }
  const show = async (sanction: Sanction) => {
    const { id } = sanction
    const nav = ref.read(openPagesProvider)()
    const notice = () => <SanctionNotice sanction={sanction} onSeen={() => seen(id)} />
    await nav?.open('popup', notice, 'outside')
    const isSeen = told.get(id) === true
    // The notice may have closed with the pages around it, before it was seen: then it may come again.
    if (!isSeen) told.delete(id)
    return isSeen
  }
  ref.onDispose(ref.watch(sanctionNewsProvider).listen(tell))

  /** The oldest first. */
  const readSanctions = (json: Json) => json.wholeList('sanctions', readSanction)
  const pending = new LoadedValue(async () => {
    const sanctions = await api.getObject(path`/moderation/me/notices`, readSanctions).catch(error => {
      reportAs('sanction notices not read yet')(error)
      throw error
    })
    if (ref.isCurrent) sanctions.forEach(tell)
  })
  ref.onDispose(() => pending.dispose())
  accountValue(ref, pending)
})

/** A failure only goes to the log: the service will be told later. */
const reportAs = (context: string) => (error: unknown) => {
  if (error instanceof UserFacingError) reporter.recordMessage(`${context}: ${error}`)
  else reporter.reportError(error, context)
}
