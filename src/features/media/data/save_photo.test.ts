import { expect, onTestFinished, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { savePhotoFileProvider } from '@/platform/files/saved_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { savePhotoProvider } from './save_photo'

const photo = { kind: 'IMAGE', id: 'm1', url: 'https://media.test/m1', expiresAt: null, width: 4, height: 3 }
/**
 * Has the photo's address too, so only its kind can be the reason for refusing it.
 */
const video = { ...photo, kind: 'VIDEO', thumbnailUrl: 'https://media.test/m1/thumbnail', durationMs: 1 }

test.each<[string, object, Reply, boolean, unknown]>([
  ['a photo is saved', photo, { body: 'pixels' }, false, ['pixels']],
  ['a video is none', video, { body: 'pixels' }, false, 'kind: expected a photo'],
  ['an answer without a picture is none', photo, 404, false, '404'],
  ['a network can get lost', photo, 'lost', false, 'no answer'],
  ['or say nothing for ever', photo, 'silence', false, 'no answer'],
  ['nothing is saved after the screen has closed', photo, { body: 'pixels' }, true, []],
])('%s', async (_, record, picture, closes, expected) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  collectReports()
  const screen = new AbortController()
  const network = new ScriptedNetwork(({ url }) => {
    if (url !== photo.url) return { body: record }
    // Closes the screen once the picture has been asked for but before its reply is given, the
    // latest moment that the network can choose.
    if (closes) screen.abort()
    return picture
  })
  const saved: Promise<string>[] = []
  const { scope, session } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
    override(savePhotoFileProvider, () => async (_, content) => saved.push(content.text()) > 0),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  const outcome = scope
    .read(savePhotoProvider)('m1', screen.signal)
    .then(
      async isSaved => {
        // The answer must agree with what reached the library, also when nothing did.
        expect(isSaved).toBe(saved.length > 0)
        return Promise.all(saved)
      },
      (error: Error) => error.message,
    )
  // A minute of fake time lets the retries and time limits run out, so that silence too ends in an
  // error.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await outcome).toEqual(typeof expected === 'string' ? expect.stringContaining(expected) : expected)
})
