/*
 * Follows the sequence numbers of one incoming RTP source, asks for lost packets again and sums up
 * the reception for RTCP reports. Each packet goes through note, which requests a gap as soon as
 * it shows; askAgain repeats the requests for what is still missing. Sequence numbers have 16
 * bits, so wraps are counted to keep the totals growing.
 */
import type { Wire } from './media_peer'
import { keyFrameWanted, type Reception, resendWanted } from './rtcp'
import { isNewer } from './rtp'

const mostMissing = 200
/**
 * Counts the repeats by askAgain; the first request, from note, comes on top.
 */
const mostTries = 5
const keyFrameEveryMs = 300

/** One source of packets: a whole track, or one of the sizes of its picture. */
export class IncomingStream {
  lastPacketAt = 0
  #first = 0
  #highest = -1
  #wraps = 0
  #received = 0
  #reported = { expected: 0, received: 0 }
  /** The numbers of missing packets, each with how often it was asked for. */
  readonly #missing = new Map<number, number>()
  #keyFrameAskedAt = 0
  #clock: { middle: number; at: number } | undefined

  constructor(
    readonly source: number,
    /** Which size of the picture this is: 0 is the smallest. */
    readonly size: number,
    private readonly wire: Wire,
  ) {}

  note(number: number) {
    this.lastPacketAt = Date.now()
    this.#received++
    if (this.#highest < 0) this.#first = this.#highest = number
    if (number === this.#highest) return
    // An older number is a late or resent packet: it fills its gap and leaves the highest number
    // alone.
    if (!isNewer(number, this.#highest)) return void this.#missing.delete(number)
    const skipped: number[] = []
    // From 65534 to 1 this collects 65535 and 0. After a longer gap only the first 200 numbers are
    // asked for.
    for (let each = this.#highest + 1; (each & 0xffff) !== number && skipped.length < mostMissing; each++)
      skipped.push(each & 0xffff)
    if (skipped.length > 0) {
      for (const each of skipped) this.#missing.set(each, 0)
      this.wire.sendRtcp(resendWanted(this.source, skipped))
    }
    // A newer number that is smaller has passed 65535: after the step from 65534 to 1, report
    // gives 65537 as the highest.
    if (number < this.#highest) this.#wraps++
    this.#highest = number
  }

  /** Asks the sender for the packets that are still missing. */
  askAgain() {
    if (this.#missing.size === 0) return
    for (const [number, tries] of this.#missing)
      if (tries < mostTries) this.#missing.set(number, tries + 1)
      else this.#missing.delete(number)
    this.wire.sendRtcp(resendWanted(this.source, [...this.#missing.keys()]))
  }

  askForKeyFrame() {
    const now = Date.now()
    // Requests that come sooner than 300 ms after the last one are dropped, not postponed.
    if (now - this.#keyFrameAskedAt < keyFrameEveryMs) return
    this.#keyFrameAskedAt = now
    this.wire.sendRtcp(keyFrameWanted(this.source))
  }

  noteClock(report: Buffer) {
    // Bytes 10 to 13 of a sender report are the middle 32 bits of its NTP time, which the receiver
    // has to send back.
    this.#clock = { middle: report.readUInt32BE(10), at: Date.now() }
  }

  report(): Reception {
    const highest = this.#wraps * 65536 + this.#highest
    const expected = highest - this.#first + 1
    // lostShare covers only the time since the last report, so each call starts a new interval:
    // 100 expected and 95 received give 0.05. Duplicates count as received, hence the limits at 0
    // below.
    const since = {
      expected: expected - this.#reported.expected,
      received: this.#received - this.#reported.received,
    }
    this.#reported = { expected, received: this.#received }
    return {
      source: this.source,
      lostShare: since.expected > 0 ? Math.max(0, 1 - since.received / since.expected) : 0,
      lost: Math.max(0, expected - this.#received),
      highest,
      lastReport: this.#clock?.middle ?? 0,
      delay: this.#clock ? Math.round(((Date.now() - this.#clock.at) * 65536) / 1000) : 0,
    }
  }
}
