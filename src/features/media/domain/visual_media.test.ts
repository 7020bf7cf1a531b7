/*
 * Checks how the service's record of a photo or a video is read: which fields are changed, and
 * with which message a bad record is refused.
 */
import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { readVisualMedia } from './visual_media'

const photo = {
  kind: 'IMAGE',
  id: 'm1',
  url: 'https://media.test/m1?signed',
  expiresAt: null,
  width: 4,
  height: 3,
}
const video = { ...photo, kind: 'VIDEO', thumbnailUrl: 'https://media.test/m1/thumbnail', durationMs: 1500 }

/**
 * Returns the message of a failure as if it were a result, so that one table can hold both good
 * and bad records.
 */
const read = (record: object) => {
  try {
    return readVisualMedia(Json.of(record, 'media'))
  } catch (error) {
    return (error as Error).message
  }
}

// `toEqual` ignores members that are undefined, so these rows also pass if `expiresAt` is absent.
// In the input the difference counts: null means for ever, while a missing value is an error.
test.each<[string, object, unknown]>([
  ['an address for ever', photo, { ...photo, kind: 'image', expiresAt: undefined }],
  [
    'an address for a while',
    { ...photo, expiresAt: '2026-01-01T00:00:00Z' },
    expect.objectContaining({ expiresAt: new Date('2026-01-01T00:00:00Z') }),
  ],
  [
    'an address for who knows how long',
    { ...photo, expiresAt: undefined },
    'media.expiresAt: expected date and time or null',
  ],
  ['a video', video, { ...video, kind: 'video', expiresAt: undefined }],
  ['a video without a cover', { ...video, thumbnailUrl: null }, 'media.thumbnailUrl: expected text'],
  ['a sound', { ...photo, kind: 'AUDIO' }, 'media.kind: expected a photo or a video'],
  ['something new', { ...photo, kind: 'SCENT' }, 'Unknown media.kind from the API: SCENT'],
])('%s', (_, record, expected) => expect(read(record)).toEqual(expected))
