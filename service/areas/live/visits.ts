import { Refusal } from '../../kit/refusal'
import type { Stream } from './streams'

interface Visit {
  readonly memberId: string
  playedMs: number
}

/** In milliseconds: for so long after the end of a stream, phones may still say how long they watched. */
const patience = 60_000

/** How long members have really watched each stream, as their phones say. */
export class Visits {
  /** By stream, and by the id that the phone has given the visit. */
  readonly #visits = new Map<string, Map<string, Visit>>()

  report(stream: Stream, memberId: string, visitId: string, playedMs: number) {
    if (Date.now() - (stream.endedAt ?? Date.now()) > patience) throw new Refusal(409, 'stream_ended')
    const visits = this.#visits.get(stream.id) ?? new Map<string, Visit>()
    this.#visits.set(stream.id, visits)
    const visit = visits.get(visitId) ?? { memberId, playedMs: 0 }
    if (visit.memberId !== memberId) throw new Refusal(404, 'not_found')
    visits.set(visitId, visit)
    visit.playedMs = Math.max(visit.playedMs, playedMs)
  }

  /** Two phones may have watched at once: nobody has watched for longer than the stream has run. */
  watchedMs(stream: Stream, memberId: string) {
    const visits = [...(this.#visits.get(stream.id)?.values() ?? [])]
    const sum = visits.reduce((sum, each) => sum + (each.memberId === memberId ? each.playedMs : 0), 0)
    return Math.min(sum, (stream.endedAt ?? Date.now()) - stream.startedAt!)
  }
}
