/*
 * Runs publishPreview against fakes that record the order in which they are called, and can abort
 * the signal while a named step is still running. A row holds the options, the steps that must
 * have been reached and the message of the expected failure, if there is one.
 */
import { expect, test } from 'vitest'
import type { LiveStreamDetails } from '../../domain/stream_details'
import { publishPreview } from './live_previews'

const place = { streamId: 's', connectionId: 'phone' }

test.each([
  ['a new picture follows the newest one', {}, ['prepare', 'details', 'upload', 'show 7'], undefined],
  ['a large one stays here', { size: 101 }, ['prepare'], 'Camera preview exceeds API byte limit'],
  ['nothing is asked when the stream has stopped', { gone: 'prepare' }, ['prepare'], 'aborted'],
  ['nothing is sent when it has stopped', { gone: 'details' }, ['prepare', 'details'], 'aborted'],
  ['nothing is shown when it has stopped', { gone: 'upload' }, ['prepare', 'details', 'upload'], 'aborted'],
])('%s', async (_, { size = 100, gone }: { size?: number; gone?: string }, done, failure) => {
  const stop = new AbortController()
  const steps: string[] = []
  const step = (name: string) => {
    steps.push(name)
    // The abort comes inside the fake call, which then still returns normally. With `gone:
    // 'details'` the step is recorded, and the check after it must keep 'upload' out of the list.
    if (name === gone) stop.abort()
  }
  const publishing = publishPreview(
    {} as ImageBitmap,
    { ...place, signal: stop.signal },
    {
      limits: { maxSide: 640, maxBytes: 100 },
      compressor: {
        async preparePreview() {
          step('prepare')
          // The default of 100 bytes equals maxBytes and must pass; 101 is refused.
          const content = new Blob([new Uint8Array(size)])
          return { kind: 'image', file: { content, width: 640, height: 360 }, sha256: '' }
        },
      },
      uploads: {
        async upload() {
          step('upload')
          return 'media'
        },
      },
      service: {
        async details() {
          step('details')
          return { stream: { previewRevision: 7 } } as LiveStreamDetails
        },
        async setPreview(_, { expectedRevision }) {
          step(`show ${expectedRevision}`)
        },
      },
    },
  )
  if (failure === undefined) await publishing
  else await expect(publishing).rejects.toThrow(failure)
  expect(steps).toEqual(done)
})
