/*
 * Checks the bounds within which a gift is accepted, at the edge and just beyond it.
 */
import { expect, test } from 'vitest'
import { Json, type JsonObject } from '@/core/json'
import { readGiftItem } from './gift'

/**
 * The checksum is 64 hexadecimal digits: two, repeated 32 times.
 */
const asset = { url: 'https://media.test/a?signature=1', sha256: 'ab'.repeat(32), size: 1000 }
const gift = {
  id: 'heart',
  nameRu: 'Сердце',
  nameEn: 'Heart',
  coinPrice: null,
  durationMs: 1000,
  width: 1080,
  height: 1920,
  cover: asset,
  animation: asset,
  audio: asset,
}

/**
 * The changes of a file go into the audio only; the cover and animation stay valid.
 */
const read = (changes: JsonObject, changesOfFile: JsonObject = {}) =>
  readGiftItem(
    Json.of({ id: '1', gift: { ...gift, ...changes, audio: { ...asset, ...changesOfFile } }, sender: null }),
  )

test('a gift at its limits reads, without a price and a sender', () => {
  // Length, size, width and height are all at their maximum here. A null price reads as undefined.
  const { gift: read15s, ...rest } = read({ durationMs: 15_000 }, { size: 12 * 1024 * 1024 })
  expect([rest, read15s.coinPrice]).toEqual([{ id: '1' }, undefined])
})

// Lengths and sizes miss by one, while 'ab' repeated 31 times gives 62 digits instead of 64.
test.each<[string, JsonObject, JsonObject?]>([
  ['Invalid gift definition', { durationMs: 999 }],
  ['Invalid gift definition', { durationMs: 15_001 }],
  ['Invalid gift definition', { width: 0 }],
  ['Invalid gift definition', { width: 1081 }],
  ['Invalid gift definition', { height: 1921 }],
  ['Invalid gift asset', {}, { size: 0 }],
  ['Invalid gift asset', {}, { size: 12 * 1024 * 1024 + 1 }],
  ['Invalid gift asset', {}, { sha256: 'AB'.repeat(32) }],
  ['Invalid gift asset', {}, { sha256: 'ab'.repeat(31) }],
  ['Invalid gift asset', {}, { url: 'data:image/webp,' }],
])('%s: %j %j', (message, changes, changesOfFile) => {
  expect(() => read(changes, changesOfFile)).toThrow(message)
})
