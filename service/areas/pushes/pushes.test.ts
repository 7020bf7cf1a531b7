/*
 * Tests pushes from two ends: the service's log of what it sent, read over a control path, and a
 * small HTTP server that plays a browser's push service and decrypts what arrives. Only the first
 * test needs that server, and it has to wait for arrivals, since a push may land after the request
 * that caused it was answered. The others register local: tokens and compare the log.
 */
import { createDecipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { expect, test, vi } from 'vitest'
import { type Member, testService } from '../../testing'

const service = testService({ webPush: true })
const join = () => service.join()
/**
 * Gives back the body alone, so a refused request does not fail here but shows in what the test
 * reads from it.
 */
const ask = async (method: string, path: string, { as, body }: { as?: Member; body?: object } = {}) =>
  (await service.ask(method, path, as, body)).body
const register = (as: Member, token: string) =>
  ask('PUT', '/v1/push/token', { as, body: { token, subscriptionAlerts: true } })
const sentTo = async ({ id }: Member): Promise<{ token: string; data: Record<string, string> }[]> =>
  ask('GET', `/control/pushes?memberId=${id}`)

/** A browser with a push server of its own, which can read what only it may read. */
async function browser() {
  const heard: Record<string, string>[] = []
  // The key pair and the 16 random bytes make up a Web Push subscription. The public key and auth
  // go into the token below; the private key stays here for decryption.
  const own = createECDH('prime256v1')
  const auth = randomBytes(16)
  // Undoes the aes128gcm coding. The body starts with 16 bytes of salt, 4 of record size, 1 of key
  // length and the sender's public key. That key takes 65 bytes as an uncompressed P-256 point, so
  // the ciphertext begins at 21 + 65 = 86.
  const open = (sealed: Buffer) => {
    const salt = sealed.subarray(0, 16)
    const theirs = sealed.subarray(21, 21 + sealed[20]!)
    // The receiver's key stands before the sender's. Swapped, they would give another secret and
    // the decryption would fail.
    const about = Buffer.concat([Buffer.from('WebPush: info\0'), own.getPublicKey(), theirs])
    const secret = Buffer.from(hkdfSync('sha256', own.computeSecret(theirs), auth, about, 32))
    // The shared secret has been mixed with auth by now. Together with the salt it yields the
    // 16-byte key and the 12-byte nonce, told apart by the name alone.
    const derive = (name: string, length: number) =>
      Buffer.from(hkdfSync('sha256', secret, salt, `Content-Encoding: ${name}\0`, length))
    // The derived nonce fits the first record as it is. A second record would need its number
    // mixed in, so this reads messages of one record only.
    const decipher = createDecipheriv('aes-128-gcm', derive('aes128gcm', 16), derive('nonce', 12))
    // The last 16 bytes are the GCM tag. With a wrong one final throws, so a push sealed for other
    // keys cannot pass as heard.
    decipher.setAuthTag(sealed.subarray(-16))
    const text = Buffer.concat([decipher.update(sealed.subarray(21 + sealed[20]!, -16)), decipher.final()])
    // A byte of 2 ends the text of the last record and only zeros may follow as padding, so the
    // search runs from the end.
    return JSON.parse(text.subarray(0, text.lastIndexOf(2)).toString())
  }
  // Has to happen before the token is built. open may be defined earlier, as it touches the keys
  // only when a push arrives.
  own.generateKeys()
  // An object, so that a test can flip the flag while the server runs.
  const state = { isGone: false }
  const server = createServer(async (request, answer) => {
    const body = await buffer(request)
    // A push service need not accept more than 4096 bytes, so long texts have to be cut before
    // they are sent.
    expect(body.length).toBeLessThanOrEqual(4096)
    if (!state.isGone) heard.push(open(body))
    // 410 is how a push service says that a subscription has ended for good.
    answer.writeHead(state.isGone ? 410 : 201).end()
  }).listen(0, '127.0.0.1')
  // Port 0 lets the system choose, so the address is known only once the server listens.
  await once(server, 'listening')
  const endpoint = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  const keys = { p256dh: own.getPublicKey('base64url'), auth: auth.toString('base64url') }
  return { heard, state, token: JSON.stringify({ endpoint, keys }), close: () => server.close() }
}

test('a message reaches a closed phone whole, or with a shorter text, until the subscription ends', async () => {
  const [anna, boris] = [await join(), await join()]
  const phone = await browser()
  await register(anna, phone.token)
  const write = (text: string) =>
    ask('POST', '/control/messages', { body: { from: boris.id, to: anna.id, text } })
  await write('Привет')
  await vi.waitFor(() => expect(phone.heard).toHaveLength(1))
  expect(phone.heard).toEqual((await sentTo(anna)).map(({ data }) => data))
  expect(phone.heard[0]).toMatchObject({ kind: 'message', text: 'Привет', recipientId: anna.id })

  // An emoji takes 4 bytes in UTF-8, so the text alone is 12000 bytes, far above 4096. The pattern
  // below has the u flag and accepts only whole emoji before the ellipsis, so a cut through the
  // middle of one would fail.
  await write('😂'.repeat(3000))
  await vi.waitFor(() => expect(phone.heard).toHaveLength(2))
  expect(phone.heard[1]!.text).toMatch(/^(😂)+…$/u)

  phone.state.isGone = true
  await write('Nobody is there')
  // The service learns of the end from the 410, which may come after the message was answered.
  // Each round counts anew and writes again, until a message adds nothing to the log.
  await vi.waitFor(async () => {
    const before = (await sentTo(anna)).length
    await write('and now the service knows')
    expect(await sentTo(anna)).toHaveLength(before)
  })
  phone.close()
})

test('only what is switched on is announced, and taken back only where it was', async () => {
  const [anna, boris] = [await join(), await join()]
  const apple = JSON.stringify({ endpoint: 'https://web.push.apple.com/1', keys: {} })
  await register(anna, 'local:phone')
  const write = async () =>
    (await ask('POST', '/control/messages', { body: { from: boris.id, to: anna.id } }))[0]
  const set = (body: object) => ask('PATCH', '/v1/notifications/settings', { as: anna, body })
  const tell = (type: string) =>
    ask('POST', '/control/notifications', {
      body: { memberId: anna.id, type, actors: type === 'SYSTEM' ? [] : [boris.id] },
    })
  // Activity alerts are told apart by their type; messages have none and go by their kind.
  const kinds = async () => (await sentTo(anna)).map(({ data }) => data.type ?? data.kind)

  await set({ messages: false, likes: false })
  await write()
  await tell('POST_LIKE')
  await tell('FOLLOW')
  await tell('SYSTEM')
  await set({ pauseMinutes: 60, messages: true })
  await write()
  await tell('FOLLOW')
  await tell('SYSTEM')
  // Both come from the first round, where likes and messages were off. In the second the pause
  // silences everything, even SYSTEM and the messages that were switched on again.
  expect(await kinds()).toEqual(['FOLLOW', 'SYSTEM'])

  const { items } = await ask('GET', '/v1/chats', { as: anna })
  const read = (messageId: string) =>
    ask('POST', `/v1/chats/${items[0].id}/read`, { as: anna, body: { messageId } })
  // The messages so far were never announced, so this read has nothing to take back and must leave
  // no trace in the log.
  await read(items[0].lastMessage.id)
  await set({ pauseMinutes: 0 })
  const seen = await write()
  // These two tokens join after the message went out, so the read that follows must not reach
  // them.
  await register(anna, apple)
  await register(anna, 'local:tablet')
  await read(seen)
  // The first two entries are the FOLLOW and SYSTEM from above.
  expect((await sentTo(anna)).slice(2).map(({ token, data }) => `${data.kind} ${token}`)).toEqual([
    'message local:phone',
    'chat_read local:phone',
  ])
})

test('a phone belongs to whoever signed in there last, and to nobody once they have left', async () => {
  const [anna, boris, vera] = [await join(), await join(), await join()]
  const write = (to: Member) => ask('POST', '/control/messages', { body: { from: vera.id, to: to.id } })
  await register(anna, 'local:shared')
  await register(boris, 'local:shared')
  await write(anna)
  await write(boris)
  await ask('POST', '/v1/auth/logout', { body: { refreshToken: boris.refreshToken } })
  await write(boris)
  // The token passed from anna to boris with the second registration, so her message goes nowhere.
  // His first one arrives, and the second finds no token, because signing out ended it.
  expect([(await sentTo(anna)).length, (await sentTo(boris)).length]).toEqual([0, 1])
})

test('all who like one post are one notification, which grows', async () => {
  const [anna, ...friends] = await Promise.all([join(), join(), join(), join()])
  const [post] = await ask('POST', '/control/posts', { body: { authorId: anna.id, count: 1, kind: 'photo' } })
  await register(anna, 'local:phone')
  // One after another, so that each like adds to the notification the one before has left.
  for (const friend of friends) await ask('POST', `/v1/posts/${post}/like`, { as: friend })
  const sent = (await sentTo(anna)).map(({ data }) => data)
  // Each like sends a push that names everybody so far. Three is also the most an alert names, so
  // a fourth friend would not lengthen the list.
  expect(sent.map(({ actorNames }) => JSON.parse(actorNames!).length)).toEqual([1, 2, 3])
  expect(new Set(sent.map(({ notificationId }) => notificationId)).size).toBe(1)
})
