/*
 * Runs the outboxes of a whole phone against a service made of a few variables, and checks what
 * arrives, what is sealed and what members are told. Each test calls `phone` for storage, logins
 * and a line that starts out dead, then `start` for an app on top of them. Because files and
 * secrets belong to the phone, disposing of a scope and calling `start` again is a restart that
 * finds what was left. Tests steer by changing `line` or by replacing a method of `files`, then
 * wait for `arrived`, `messages` or the folders to show the result.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { family, override, provider } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { wait } from '@/platform/time/timers'
import { collectReports, loginFor, MemorySecrets, storageOn } from '../auth/testing'
import { type Feedback, feedbackProvider } from '../errors/feedback'
import { countedSettings } from '../l10n/counted_texts'
import { ApiException } from '../network/api_exception'
import { startPhone } from '../testing'
import { outboxProvider } from './outboxes'
import { ownOutboxProvider } from './own_outbox'
import type { Courier, Parcel, ParcelKind } from './parcel'
import { parcelKindsProvider } from './parcel_kinds'
import { sendingProvider } from './sending'

// `void` keeps the result from vitest, which would take a returned function for a teardown.
beforeEach(() => void collectReports())

/** A phone on which Anna and Boris have signed in, and the service's view of what they send. */
async function phone() {
  const secrets = new MemorySecrets()
  // The last login stored is the current one, so Anna is signed in when the app starts.
  for (const account of ['boris', 'anna']) {
    await storageOn(secrets).switchLogin(undefined, undefined, { isCurrent: true })
    await storageOn(secrets).storeLogin(loginFor(account), { isCurrent: true })
  }
  const files = memoryFiles()
  // The courier and `refused` read these fields whenever they are called, so a change affects
  // later calls and not those already under way.
  const line = { isDead: true, losesWay: false, search: async () => {} }
  const arrived: string[] = []
  // `outboxProvider` finds a kind by its name. The entries in the last test of this file go out
  // through this courier only because they become parcels named `message`.
  const letters: ParcelKind<{ text: string }, undefined> = {
    name: 'message',
    counted: countedSettings,
    read: json => ({ text: json.text('text') }),
    write: letter => ({ ...letter }),
    courier: family('letterCourier', (_, userId: string): Courier<{ text: string }, undefined> => {
      // The courier is made per account, so the prefix in `arrived` proves under whose login a
      // parcel went out, not just that it did.
      return async ({ content, files }) => {
        // A dead line never answers, rather than failing. An attempt begun now stays open even
        // after `isDead` turns false, so tests bring about a new one by a restart or a new login.
        if (line.isDead) return new Promise(() => {})
        // The text chooses the refusal: '403' is refused with status 403, while 'Hello' arrives.
        if (/^4\d\d$/.test(content.text)) throw new ApiException({ statusCode: Number(content.text) })
        const photo = files.photo ? ` with ${await files.photo.text()}` : ''
        arrived.push(`${userId}: ${content.text}${photo}`)
        return undefined
      }
    }),
    recall: () =>
      provider('letterRecall', () => async ({ content: { text } }: Parcel<{ text: string }>) => {
        // This one text can't be taken back; for any other the recall succeeds.
        if (text === 'Indelible') throw new ApiException({ statusCode: 403 })
        return undefined
      }),
    end: provider('lettersArrived', () => ({
      refused: async () => {
        // The search comes before the answer, so that a test can hold a refusal between its
        // arrival and the moment its member is told.
        await line.search()
        if (line.losesWay) throw new ApiException({})
        return { location: '/letters' }
      },
    })),
  }
  const messages: { text: string; leave: () => void }[] = []
  // A message stays up until the test calls its `leave`, since the promise settles only then.
  // Without that call, whatever waits for the message to go is still waiting.
  const feedback: Feedback = { show: text => new Promise(leave => messages.push({ text, leave })) }
  const start = async () => {
    const { scope, session } = startPhone(
      secrets,
      override(filesProvider, () => files),
      override(feedbackProvider, () => feedback),
      override(parcelKindsProvider, () => async () => [letters as ParcelKind]),
    )
    scope.subscribe(sendingProvider, () => {})
    await vi.waitFor(() => expect(session.state.phase).not.toBe('restoring'))
    const send = (text: string, photo?: string) =>
      scope
        .read(ownOutboxProvider)
        .add(letters, { text }, { line: text, files: photo ? { photo: new Blob([photo]) } : {} })
    // `send` settles when the parcel is stored or kept in memory, not when it arrives, so tests
    // can await it on a dead line. Each text is its own line, so different texts don't hold each
    // other up and may arrive in either order.
    return { scope, session, send }
  }
  return { start, files, secrets, line, arrived, messages }
}

const allWords = async (files: ReturnType<typeof memoryFiles>, folder: string): Promise<string> => {
  // Goes through the directories directly below `folder` and joins the contents of the files
  // listed in each.
  const parts = await files.directories(folder)
  const contents = parts.flatMap(async part => {
    const names = await files.list(`${folder}/${part}`)
    return Promise.all(names.map(async name => (await files.open(`${folder}/${part}/${name}`))!.text()))
  })
  return (await Promise.all(contents)).flat().join()
}

test('what every account of the phone has sent goes out after a restart, whoever is signed in', async () => {
  const { start, line, arrived } = await phone()
  const { scope, session, send } = await start()
  await send('Hello from Anna')
  await session.switchAccount('boris')
  await send('Hello from Boris', 'a photo')
  scope.dispose()
  line.isDead = false
  await start()
  // Two outboxes send independently of each other, hence the sorting.
  await vi.waitFor(() =>
    expect(arrived.sort()).toEqual(['anna: Hello from Anna', 'boris: Hello from Boris with a photo']),
  )
})

test('what waits outlasts a login that the service has ended: sealed, until its member is back', async () => {
  const { start, files, line, arrived } = await phone()
  const { session, send } = await start()
  await send('Secret words', 'a photo')
  session.end()
  // Sealing goes on after `end` has returned. An empty `sent` shows that everything has been moved
  // out of it.
  await vi.waitFor(async () => expect(await files.directories('sent')).toEqual([]))
  const sealed = await allWords(files, 'sealed/anna')
  expect(sealed).toContain('durable/')
  line.isDead = false
  await session.signIn(loginFor('anna').tokens, {}, session.lease())
  await vi.waitFor(() => expect(arrived).toEqual(['anna: Secret words with a photo']))
  await vi.waitFor(async () => expect(await files.directories('sealed')).toEqual([]))
})

test('what is sealed goes out although the phone has lost a photo of it', async () => {
  const { start, files, line, arrived } = await phone()
  const { session, send } = await start()
  await send('First', 'a photo')
  await send('Second')
  session.end()
  await vi.waitFor(async () => expect(await files.directories('sent')).toEqual([]))
  const { open } = files
  files.open = async path => {
    // The path matches sealed files such as photos, but not the entries that hold the texts.
    // 'First' therefore arrives without its photo instead of being lost with it.
    if (path.startsWith('sealed/anna/files/')) throw new FileError('unreadable', '')
    return open(path)
  }
  line.isDead = false
  await session.signIn(loginFor('anna').tokens, {}, session.lease())
  await vi.waitFor(() => expect(arrived.sort()).toEqual(['anna: First', 'anna: Second']))
})

test('a phone too full to seal what somebody left here sends for the others all the same', async () => {
  const { start, files, line, arrived } = await phone()
  const { scope, session, send } = await start()
  await send('Hello from Anna')
  await session.switchAccount('boris')
  await send('Hello from Boris')
  // Back to Anna, so that it is her login that `signOut` ends, while Boris keeps his.
  await session.switchAccount('anna')
  const { write } = files
  // `follow` starts the outboxes before it seals anything, so this failure can't keep those of
  // Boris from going out.
  files.write = (path, ...rest) =>
    path.startsWith('sealed/') ? Promise.reject(new FileError('full', '')) : write(path, ...rest)
  await session.signOut()
  scope.dispose()
  line.isDead = false
  await start()
  await vi.waitFor(() => expect(arrived).toEqual(['boris: Hello from Boris']))
})

test('a phone too full to unseal what waits sends all else, and that once there is room', async () => {
  const { start, files, line, arrived } = await phone()
  const { scope, session, send } = await start()
  await send('Sealed', 'a photo')
  session.end()
  await vi.waitFor(async () => expect(await files.directories('sent')).toEqual([]))
  line.isDead = false
  const { write } = files
  // Only Anna's photos find no room. 'New' has none, so it can still be stored and sent.
  files.write = (path, ...rest) =>
    path.startsWith('sent/anna/files/') ? Promise.reject(new FileError('full', '')) : write(path, ...rest)
  await session.signIn(loginFor('anna').tokens, {}, session.lease())
  await send('New')
  await vi.waitFor(() => expect(arrived).toEqual(['anna: New']))
  scope.dispose()
  // There is room again only once the first app is gone, so it is the restart that unseals the
  // photo. 'New' must not go out a second time then.
  files.write = write
  await start()
  await vi.waitFor(() => expect(arrived).toEqual(['anna: New', 'anna: Sealed with a photo']))
})

test('what a full phone could not store while its login ended goes out later, and is not given back as well', async () => {
  const { start, files, line, arrived } = await phone()
  const { session, send } = await start()
  const { write } = files
  let fail: (() => void) | undefined
  // Holds the write open until the test calls `fail`, so that the login can end while the parcel
  // is still being stored.
  files.write = (path, ...rest) =>
    path.startsWith('sent/')
      ? new Promise((_, reject) => (fail = () => reject(new FileError('full', ''))))
      : write(path, ...rest)
  const sending = send('Last words')
  await vi.waitFor(() => expect(fail).toBeDefined())
  session.end()
  await vi.waitFor(() => expect(session.state.phase).toBe('signedOut'))
  // Storage works again before the held write fails, so the failure strikes after the login has
  // ended, and whatever is written from then on succeeds.
  files.write = write
  fail!()
  // Resolves despite the failed write: a parcel that a full phone can't store is kept in memory.
  await sending
  line.isDead = false
  await session.signIn(loginFor('anna').tokens, {}, session.lease())
  await vi.waitFor(() => expect(arrived).toEqual(['anna: Last words']))
})

test('what was refused while its member was away is told them once, one after the other', async () => {
  const { start, line, messages } = await phone()
  const { scope, session, send } = await start()
  for (const status of ['403', '404']) await send(status)
  await session.switchAccount('boris')
  line.isDead = false
  scope.dispose()
  const next = await start()
  await vi.waitFor(() =>
    expect(next.scope.read(outboxProvider('anna')).every(each => each.failure)).toBe(true),
  )
  // Both are refused by now, but Boris is the one signed in, so nothing is said yet.
  expect(messages).toEqual([])
  await next.session.switchAccount('anna')
  for (const reason of ['Access denied', 'This is no longer here']) {
    // The list must hold exactly one message: the second refusal waits until the first message has
    // been left.
    await vi.waitFor(() =>
      expect(messages.map(each => each.text)).toEqual([`Not sent: 1 change to settings. ${reason}`]),
    )
    messages.pop()!.leave()
  }
  await vi.waitFor(() => expect(next.scope.read(outboxProvider('anna'))).toEqual([]))
  expect(messages).toEqual([])
})

test('who took something back that nobody may remove hears so once they are there again', async () => {
  const { start, line, messages } = await phone()
  const { scope, session, send } = await start()
  await send('Indelible')
  const outbox = scope.read(ownOutboxProvider)
  // The first attempt still hangs, so the service may have the parcel. `withdraw` therefore marks
  // it as withdrawn, to be recalled later, instead of removing it.
  await outbox.withdraw(outbox.state[0]!.id)
  await session.switchAccount('boris')
  line.isDead = false
  scope.dispose()
  const next = await start()
  // The controller is needed here, since `withdrawn` is not part of the outbox's state.
  const annas = next.scope.read(outboxProvider('anna').controller)
  await vi.waitFor(() => expect(annas.withdrawn).toMatchObject([{ failure: {} }]))
  expect(messages).toEqual([])
  await next.session.switchAccount('anna')
  await vi.waitFor(() =>
    expect(messages.map(each => each.text)).toEqual([
      "Couldn't delete: 1 change to settings. Others may still see it.",
    ]),
  )
  // Once its member has heard of it, `markTold` drops a withdrawn parcel whose recall was refused,
  // for there is nothing left to decide.
  await vi.waitFor(() => expect(annas.withdrawn).toEqual([]))
})

test.each([
  ['was refused', true, ['Not sent: 1 change to settings. Access denied']],
  ['had been taken back to be changed', false, []],
])(
  'who takes over the phone hears nothing of what %s: that is for its member',
  async (_, isRefused, heardLater) => {
    const { start, line, messages } = await phone()
    const { scope, session, send } = await start()
    let find = () => {}
    // The search stays open until `find` is called, which leaves time to switch accounts between
    // the refusal and its message.
    const search = vi.fn(() => new Promise<void>(resolve => (find = resolve)))
    Object.assign(line, { isDead: !isRefused, search })
    await send('403')
    const outbox = scope.read(ownOutboxProvider)
    // `reopen` gives a new id, and `tellOfDelay` needs that one. It speaks of a parcel with a
    // failure only if the failure means reopened.
    if (!isRefused) outbox.tellOfDelay((await outbox.reopen(outbox.state[0]!.id))!)
    await vi.waitFor(() => expect(search).toHaveBeenCalled())
    await session.switchAccount('boris')
    // Later searches end at once, so that nothing holds up what Anna hears when she is back.
    line.search = async () => {}
    find()
    // Lets everything that `find` has set free run first; otherwise the empty list would prove
    // nothing.
    await wait(0)
    expect(messages).toEqual([])
    await session.switchAccount('anna')
    await vi.waitFor(() => expect(messages.map(each => each.text)).toEqual(heardLater))
  },
)

test('who cannot be told at once where their words stand again hears of it later', async () => {
  const { start, line, messages } = await phone()
  // The service refuses the parcel, and the search for the place of its words fails too, so the
  // failure stays in the outbox untold.
  Object.assign(line, { isDead: false, losesWay: true })
  const { scope, send } = await start()
  await send('403')
  await vi.waitFor(() => expect(scope.read(outboxProvider('anna'))).toMatchObject([{ failure: {} }]))
  line.losesWay = false
  await vi.waitFor(() => expect(messages).toHaveLength(1))
})

test('who sends again at once has their words back at once: the last message need not go first', async () => {
  const { start, line, messages } = await phone()
  line.isDead = false
  const { scope, send } = await start()
  // No message is ever left here, so the one about '403' still stands when '404' is refused. The
  // second words must leave the outbox all the same.
  for (const [place, status] of ['403', '404'].entries()) {
    await send(status)
    await vi.waitFor(() => expect(messages).toHaveLength(place + 1))
    await vi.waitFor(() => expect(scope.read(outboxProvider('anna'))).toEqual([]))
    // So that the next tap has a later time.
    await wait(5)
  }
})

test('messages that wait since an older version go out in their order, and leave nothing behind', async () => {
  const { start, files, line, arrived } = await phone()
  const write = (path: string, content: string) => files.write(path, new TextEncoder().encode(content))
  const entry = (id: string, second: number, more: object = {}) => ({
    clientMessageId: id,
    conversationId: 'chat',
    createdAt: `2026-01-01T00:00:0${second}Z`,
    text: id,
    ...more,
  })
  const size = { width: 4, height: 3 }
  const photo = { localPhoto: { file: size, sha256: 'x' } }
  // Listed out of order on purpose: 'a' is from second 1 and 'b' from second 2, so 'a' must arrive
  // first. The entry with a voice recording is not sent.
  const messages = [entry('b', 2, photo), entry('a', 1), entry('old', 0, { voice: { path: 'x' } })]
  const { fileOfKey } = await import('../storage/key_names')
  await write(`local/anna/durable/${fileOfKey('durable:chat.outbox')}`, JSON.stringify({ messages }))
  // The photo's bytes lie apart from its entry, under a name made of the conversation 'chat' and
  // the message id 'b'.
  await write('local/anna/files/chat-photo-b-image.webp', 'a photo')
  line.isDead = false
  const { scope } = await start()
  await vi.waitFor(() => expect(arrived).toEqual(['anna: a', 'anna: b with a photo']))
  await vi.waitFor(() => expect(scope.read(outboxProvider('anna'))).toEqual([]))
  expect(await files.list('local/anna/files')).toEqual([])
})
