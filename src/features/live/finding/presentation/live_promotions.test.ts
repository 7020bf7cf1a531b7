import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import { type LivePromotion, readLivePromotion } from '../domain/live_promotion'
import { Impressions, keyOf } from './live_promotions'

const promotion = (level: number) => ({ level, stream: { id: 's' } }) as LivePromotion

test('each card is told of once, whatever the scrolling and the slow answers, and again after a failure', async () => {
  const answers: { answer: (isShown: boolean) => void; fail: (error: Error) => void }[] = []
  const impressions = new Impressions(() => new Promise((answer, fail) => answers.push({ answer, fail })))
  const first = impressions.see(promotion(1))
  await impressions.see(promotion(1))
  expect(answers).toHaveLength(1)
  answers[0]!.fail(new ApiException({ statusCode: 503 }))
  await first

  const second = impressions.see(promotion(1))
  answers[1]!.answer(true)
  await second
  await impressions.see({ ...promotion(1) })
  expect(answers).toHaveLength(2)

  const next = impressions.see(promotion(2))
  answers[2]!.answer(false)
  await next
  expect(impressions.state).toEqual({ [keyOf(promotion(1))]: true, [keyOf(promotion(2))]: false })
})

test.each([
  [1, 1],
  [4, 1],
  [0, 0],
  [5, 0],
])('a promotion of level %i leads to %i cards, and to no failure', (level, cards) => {
  const host = { id: 'host', displayName: 'Mira', isVerified: false, hasTavoPlus: false }
  const stream = {
    ...{ id: 's', host, guests: [], title: '', titleRevision: 1, previewRevision: 1, visibility: 'PUBLIC' },
    ...{ bannerRevision: 1, status: 'LIVE', viewers: 0, peakViewers: 0, createdAt: '2027-01-01T10:00:00Z' },
  }
  expect(Json.of({ items: [{ level, stream }] }).list('items', readLivePromotion)).toHaveLength(cards)
})
