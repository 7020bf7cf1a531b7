import fc from 'fast-check'
import { expect, test } from 'vitest'
import { type GiftDelivery, type LiveGifts, newerGifts } from './gift_delivery'

/** The gifts of a stream, as its service tells of them: each revision either has one that plays, or none. */
const words = fc.array(fc.boolean(), { minLength: 1, maxLength: 6 }).map(playing =>
  playing.flatMap((isPlaying, revision): LiveGifts[] => {
    const at = (serverTime: number) => ({ streamId: 's', revision, serverTime: new Date(serverTime) })
    const active = { id: `${revision}` } as GiftDelivery
    // The service is asked once more while a gift plays, and once when that is over.
    const over = at(revision * 10 + 2)
    return isPlaying ? [{ ...at(revision * 10), active }, { ...at(revision * 10 + 1), active }, over] : [over]
  }),
)

test('the last word counts, in whichever order they come', () => {
  const orders = words.chain(all =>
    fc.tuple(fc.constant(all.at(-1)), fc.shuffledSubarray(all, { minLength: all.length })),
  )
  fc.assert(
    fc.property(orders, ([last, heard]) => {
      const known = heard.reduce<LiveGifts | undefined>(newerGifts, undefined)
      expect(known).toEqual(last)
    }),
  )
})
