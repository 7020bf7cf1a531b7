/*
 * Runs one story from picking the picture to the end of its sending, while the member stays,
 * switches accounts, goes to sign in, returns or signs out in between. The upload is held open by
 * a promise, so publishing and the account change both happen before the picture has arrived.
 * Releasing it lets the sending go on, and the test then checks who heard of the story, which
 * tokens were used and whether the idempotency key stayed the same.
 */
import { expect, test, vi } from 'vitest'
import type { SessionController } from '@/core/auth/session'
import { collectReports, secretsOf, tokensOf } from '@/core/auth/testing'
import { sentStoreProvider } from '@/core/outbox/outboxes'
import { sendingProvider } from '@/core/outbox/sending'
import { startPhone } from '@/core/testing'
import { authActionsProvider } from '@/features/auth/data/auth_actions'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import { override, type Scope } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { HttpFailure } from '@/platform/http/http'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { uploadTransportProvider } from '@/platform/http/upload_transport'
import { storyEventsProvider } from '../story_actions'
import { newStoryProvider } from './new_story'

const story = {
  id: '1',
  author: { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false },
  media: {
    kind: 'IMAGE',
    id: 'm',
    url: 'https://media.test/1',
    expiresAt: '2030-01-01T00:00:00.000Z',
    width: 3,
    height: 4,
  },
  seen: false,
  createdAt: '2026-01-01T00:00:00.000Z',
  expiresAt: '2030-01-01T00:00:00.000Z',
  tags: [],
  isOwn: false,
}

// `sharedBy` is the account whose tokens must carry the story, and `told` lists who is signed in
// at each published event. After a change to boris the story still goes out with anna's tokens,
// but nobody is told.
test.each<
  [
    string,
    (session: SessionController, scope: Scope) => Promise<unknown>,
    sharedBy: string | undefined,
    told: string[],
  ]
>([
  ['stays', async () => {}, 'anna', ['anna']],
  ['changes to another account', session => session.switchAccount('boris'), 'anna', []],
  ['goes to sign in to another one', session => session.switchAccount(undefined), 'anna', []],
  [
    'has been away and is back',
    async session => {
      await session.switchAccount('boris')
      await session.switchAccount('anna')
    },
    'anna',
    ['anna'],
  ],
  ['signs out', (_, scope) => scope.read(authActionsProvider).signOut(), undefined, []],
])('who shares a story and then %s', async (_, goOn, sharedBy, told) => {
  collectReports()
  const network = new ScriptedNetwork(({ url, headers }) => {
    const path = new URL(url).pathname.replace('/v1/', '')
    // The refreshed token is the one that the stories path accepts, so the first attempt gets 401
    // and the second succeeds.
    if (path === 'auth/refresh') return { body: tokensOf('anna', 1) }
    if (path === 'media/m/upload') return { status: 409, body: { code: 'media_ready' } }
    if (path === 'media/uploads')
      return { body: { mediaId: 'm', upload: { url: 'https://storage.test/', headers: {} } } }
    // The token has expired while the picture was on its way.
    if (path === 'stories') return headers.get('authorization')?.endsWith('.1') ? { body: story } : 401
    return { body: {} }
  })
  // Set when the upload transport is called; until `arrive` runs, the upload stays pending.
  let arrive: (() => void) | undefined
  const { scope, session } = startPhone(
    await secretsOf('boris', 'anna'),
    override(fetchProvider, () => network.fetch),
    override(
      uploadTransportProvider,
      () => request =>
        new Promise((resolve, reject) => {
          // Signing out can end the upload only through this signal, as nothing else rejects the
          // promise.
          request.signal!.addEventListener('abort', () => reject(new HttpFailure('cancelled', request)))
          arrive = () => resolve({ request, status: 200, headers: new Headers(), text: '' })
        }),
    ),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  scope.subscribe(sendingProvider, () => {})
  const heard: string[] = []

  const provider = newStoryProvider(1)
  // This listener stands for the open page. It is dropped before the account changes, so the
  // sending has to finish without it.
  const leavePage = scope.listen(provider, () => {})
  const composer = scope.read(provider.controller)
  const file = { content: new Blob(['x'], { type: 'image/webp' }), width: 3, height: 4 }
  composer.add([async () => ({ prepared: { kind: 'image', file, sha256: 'x' } as PreparedMedia })])
  await vi.waitFor(() => expect(arrive).toBeDefined())
  await composer.publish({ hashtags: [], tags: [] })
  leavePage()
  await goOn(session, scope)
  // Listening starts after the account change and before the upload is released, so the events are
  // those of the session that is current by then.
  scope.read(storyEventsProvider).listen(({ kind }) => {
    if (kind === 'published') heard.push(session.state.phase === 'signedIn' ? session.state.userId : 'nobody')
  })
  arrive!()
  // No parcel left in anna's store means that the sending is over, whether the story was shared or
  // dropped.
  await vi.waitFor(async () =>
    expect(await scope.read(sentStoreProvider('anna')).keys('durable:parcel.')).toEqual([]),
  )
  expect(heard).toEqual(told)
  const attempts = network.requests.filter(({ url }) => url.endsWith('/v1/stories'))
  const tokens = attempts.map(({ headers }) => headers.get('authorization'))
  expect(tokens).toEqual(
    sharedBy ? [0, 1].map(refreshes => `Bearer ${tokensOf(sharedBy, refreshes).accessToken}`) : [],
  )
  // Both attempts must carry one key, so that the repeat after the 401 counts as the same story.
  expect(new Set(attempts.map(({ headers }) => headers.get('idempotency-key'))).size).toBe(sharedBy ? 1 : 0)
})
