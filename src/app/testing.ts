/*
 * Plays a whole app against a pretended service, so that tests can break the network, the storage
 * or the page at chosen moments and then compare what was sent with what was made. A Phone starts
 * pages over storage that outlasts them, and its requests go to a Service that can be shared by
 * several phones. Each thing sent carries a unique name in its words or its photo, and by this
 * name it is found again in the lists of both sides. Time is moved by hand, so the tests need fake
 * timers.
 */
import { vi } from 'vitest'
import { jwtSubject, loginOf } from '@/core/auth/login'
import { MemorySecrets, tokensOf } from '@/core/auth/testing'
import { feedbackProvider } from '@/core/errors/feedback'
import { userActionsProvider } from '@/core/errors/user_actions'
import { Json } from '@/core/json'
import { chatWordsProvider } from '@/core/outbox/half_written'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import type { Parcel, ParcelKind } from '@/core/outbox/parcel'
import { parcelKindsProvider } from '@/core/outbox/parcel_kinds'
import { sendingProvider } from '@/core/outbox/sending'
import { localStoreProvider } from '@/core/storage/account_stores'
import { startPhone } from '@/core/testing'
import { authActionsProvider } from '@/features/auth/data/auth_actions'
import type { ChatMessage } from '@/features/chat/domain/chat_message'
import { chatOutboxProvider } from '@/features/chat/presentation/writing/chat_outbox'
import { type MediaCompressor, mediaCompressorProvider } from '@/features/media/data/media_compressor'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import { reportParcels, reportWordsProvider } from '@/features/moderation/presentation/report_parcels'
import { postLimitsProvider } from '@/features/posts/domain/post_limits'
import { commentWordsProvider } from '@/features/posts/presentation/comments/comment_parcels'
import { commentFieldProvider } from '@/features/posts/presentation/comments/new_comments'
import { newPostProvider } from '@/features/posts/presentation/new_post'
import { avatarProvider } from '@/features/profile/presentation/photo/avatar'
import { decisionParcels, refusedDecision } from '@/features/staff/presentation/cases/decision_parcels'
import { refusedSanction, sanctionParcels } from '@/features/staff/presentation/members/sanction_parcels'
import type { Story } from '@/features/stories/domain/story'
import { highlightActionsProvider } from '@/features/stories/presentation/highlights/highlight_actions'
import { newStoryProvider } from '@/features/stories/presentation/new/new_story'
import {
  storyAnswerParcels,
  storyAnswerWordsProvider,
  storyCommentParcels,
  storyCommentWordsProvider,
} from '@/features/stories/presentation/viewer/story_words'
import { override, type Scope } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { type Files, filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import { uploadTransportProvider } from '@/platform/http/upload_transport'
import { DrivenLifecycle } from '@/platform/page/lifecycle'
import { wait } from '@/platform/time/timers'
import { parcelKinds } from './parcel_kinds'
import { FeedbackMessages } from './widgets/feedback/feedback_messages'

export const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * Moves time on in steps of 20 ms until the work is done. After 1000 steps, which is 20 seconds of
 * pretended time, it gives up with an error instead of waiting for ever.
 */
export const settled = async (work: Promise<unknown>) => {
  let isOver = false
  void work.then(() => (isOver = true))
  for (let i = 0; !isOver; i++) await (i < 1_000 ? pass(20) : Promise.reject(new Error('It hangs')))
}

const member = (id: string) => ({ id, displayName: id, isVerified: false, hasTavoPlus: false })
/** The service has a clock of its own: those of phones may go wrong. */
const epoch = Date.parse('2027-01-01T00:00:00Z')
/**
 * Goes on from the epoch by performance.now(), which a change of the wall clock does not touch: at
 * 1500 ms it is a second and a half past midnight.
 */
const serviceNow = () => new Date(epoch + performance.now())
const picture = {
  kind: 'IMAGE',
  id: 'm',
  url: 'https://media.test/1',
  expiresAt: '2030-01-01T00:00:00.000Z',
  width: 4,
  height: 3,
}

/**
 * With 'lost before' and 'busy' nothing has been made, with 'lost after' it has, though the sender
 * hears the same as for 'lost before'. A refusal is final for its key.
 */
export type Fault = 'lost before' | 'lost after' | 'busy' | 'refused'

/** A service that makes one thing of all requests with the same key, and notes who has made what, in which order. */
export class Service {
  /**
   * Grows with each thing made and is not shortened by a deletion, so a thing made twice shows
   * here even if one of the two is gone.
   */
  readonly made: { by: string; name: string }[] = []
  /** What others see, by its id, with the list where it stands. */
  readonly there = new Map<string, { name: string; list: string; thing: object }>()
  /**
   * Taken from the front, one for each request that would make or change a thing. Reading, signing
   * in and uploading use none up.
   */
  readonly faults: Fault[] = []
  readonly refused = new Set<string>()
  isThere = true
  readonly endedLogins = new Map<string, number>()
  readonly #answers = new Map<string, Reply>()

  timesMade = (name: string) => this.made.filter(each => each.name === name).length
  /**
   * Raises the count that a token must end with. After the first call, tokens ending in '.0' get a
   * 401, while loginOf gives out new ones for count 1.
   */
  endLogin = (account: string) => this.endedLogins.set(account, (this.endedLogins.get(account) ?? 0) + 1)
  loginOf = (account: string) => loginOf(tokensOf(account, this.endedLogins.get(account) ?? 0))

  timesThere = (name: string) => [...this.there.values()].filter(each => each.name === name).length

  /**
   * Puts the service's own time on replies that are objects. A lost reply or a bare status passes
   * unchanged.
   */
  readonly answer = async (sent: SentRequest): Promise<Reply> => {
    const reply = await this.#answer(sent)
    return typeof reply === 'object' ? { ...reply, headers: { date: serviceNow().toUTCString() } } : reply
  }

  /**
   * The thing is made between two waits of 15 ms. A page that ends during the second one has had
   * its thing made without learning of it.
   */
  async #answer(sent: SentRequest): Promise<Reply> {
    await wait(15)
    const path = new URL(sent.url).pathname.replace('/v1/', '')
    const isThing = sent.method !== 'GET' && !/^(auth|media|presence|push)/.test(path)
    // The fault is taken before it is known whether the service is there, so a request during an
    // outage uses one up too.
    const fault = isThing ? this.faults.shift() : undefined
    if (!this.isThere || fault === 'lost before') return 'lost'
    if (fault === 'busy') return 503
    // A refusal drawn by a deletion is spent without effect.
    const reply = this.#answerNow(path, sent, fault === 'refused' && sent.method !== 'DELETE')
    await wait(15)
    return fault === 'lost after' ? 'lost' : reply
  }

  #answerNow(path: string, { method, headers, body }: SentRequest, isRefused: boolean): Reply {
    const token = headers.get('authorization')?.replace('Bearer ', '')
    if (path.startsWith('auth')) return 401
    const by = jwtSubject(token!)
    // Checked before anything is read or made, so a request under an ended login leaves no trace.
    if (!token!.endsWith(`.${this.endedLogins.get(by) ?? 0}`)) return 401
    const said = (body ?? {}) as Record<string, string>
    if (path === 'users/me' && method === 'GET') return { body: { ...member(by), permissions: [] } }
    if (method === 'GET') {
      // Whoever asks for the upload again is told that the media is there already, so a repeated
      // attempt can go on without sending the file.
      if (path.endsWith('/upload')) return { status: 409, body: { code: 'media_ready' } }
      // A list is found by the path it is asked for. Stories come as a bare array in the order
      // they were made, the others newest first and in a single page without a cursor.
      const items = [...this.there.values()].filter(({ list }) => list === path).map(({ thing }) => thing)
      return { body: path.endsWith('/stories') ? items : { items: items.reverse(), nextCursor: null } }
    }
    if (method === 'DELETE') {
      // The last segment is the id. It may be a name with spaces, which the URL has encoded, so it
      // must be decoded to match.
      this.there.delete(decodeURIComponent(path.split('/').at(-1)!))
      return { body: { postId: 'post', parentId: null, postCommentsCount: 0, parentRepliesCount: null } }
    }
    if (path === 'media/uploads')
      return { body: { mediaId: `of ${said.sha256}`, upload: { url: 'https://storage.test/', headers: {} } } }
    if (path.startsWith('media')) return { body: {} }
    // Finds the name wherever this kind of thing carries it. Details come before the reason, since
    // a report gives both and its reason is just 'other'. A photo's name comes back from its media
    // id: 'of photo-nino-4' gives 'photo nino 4'. Names must therefore have no hyphens of their
    // own.
    const name =
      said.text ??
      said.title ??
      said.note ??
      said.details ??
      said.reason ??
      (said.photoId ?? said.mediaId ?? said.mediaIds?.[0])?.replace('of ', '').replaceAll('-', ' ')
    if (name === undefined) return { body: {} }
    // The account is part of the key, so equal ids of two accounts stay apart. Without an id or a
    // header the name itself has to do.
    const key = `${by} ${said.clientMessageId ?? said.id ?? headers.get('idempotency-key') ?? name}`
    const known = this.#answers.get(key)
    // A repeated request gets the first answer, be it the thing or the refusal, and nothing more
    // is noted. So a second entry in made means that the app sent the same thing under another
    // key.
    if (known) return known
    const thing = this.#thing(path, by, said, name)
    if (isRefused) this.refused.add(name)
    else {
      this.made.push({ by, name })
      // Posts and stories are sent to one path and read from another: what nino sends to 'posts'
      // is listed under 'users/nino/posts'. Other things are listed where they were sent.
      const list = /^(posts|stories)$/.test(path) ? `users/${by}/${path}` : path
      this.there.set(thing.id, { name, list, thing })
    }
    const reply = isRefused ? { status: 422, body: { code: 'refused' } } : { body: thing }
    this.#answers.set(key, reply)
    return reply
  }

  #thing(path: string, by: string, said: Record<string, string>, name: string) {
    const time = serviceNow().toISOString()
    const media = { ...picture, id: said.mediaIds?.[0] ?? said.mediaId ?? 'm' }
    const thing = {
      id: name,
      author: member(by),
      createdAt: time,
      updatedAt: time,
      text: name,
      viewsCount: 0,
      tags: [],
      liked: false,
      likesCount: 0,
    }
    // What was said is laid over the common members, then the id is set once more, so that an id
    // in the body does not replace the name.
    if (path.startsWith('chats'))
      return {
        ...thing,
        ...said,
        id: name,
        conversationId: 'chat',
        senderId: by,
        kind: 'TEXT',
        clientMessageId: said.clientMessageId ?? 'known',
      }
    // A comment keeps the id its sender chose, if there is one, and a deletion has to give the
    // same id.
    if (path.endsWith('comments'))
      return {
        ...thing,
        id: said.id ?? name,
        postId: 'post',
        canDelete: true,
        parentId: null,
        repliesCount: 0,
        postCommentsCount: 1,
      }
    if (path === 'posts')
      return {
        ...thing,
        media: [media],
        hashtags: [],
        commentsCount: 0,
        sharesCount: 0,
        savesCount: 0,
        isOwn: true,
      }
    if (path === 'stories')
      return { ...thing, media, seen: false, expiresAt: '2030-01-01T00:00:00.000Z', isOwn: true }
    return { ...thing, title: name, cover: picture }
  }
}

/**
 * The name serves as the hash, with hyphens for spaces. The service builds the media id from it
 * and so can tell later whose photo it holds.
 */
const photoOf = (name: string) =>
  ({
    kind: 'image',
    sha256: name.replaceAll(' ', '-'),
    file: { content: new Blob([name], { type: 'image/webp' }), width: 4, height: 3 },
  }) as PreparedMedia

/**
 * Nothing is compressed. A photo's name is read from its content, while an avatar is handed over
 * as the bare name in place of a file.
 */
const compressor = {
  preparePhoto: async photo => photoOf(await photo.text()),
  prepareAvatar: async photo => photoOf(photo as never),
} as Partial<MediaCompressor> as MediaCompressor

const reported = { target: 'user', id: 'nino' } as const

/**
 * Shared by all phones of a test file, so that each form for a post or story gets a number not
 * used before and begins with a state of its own.
 */
let lastPage = 0

/** For each kind of thing that a member can send, how its screen sends it. */
export const ways = {
  message: (scope, text) => {
    const words = scope.read(chatWordsProvider('chat').controller)
    words.write(text)
    return words.send(({ text }) => scope.read(chatOutboxProvider).send({ conversationId: 'chat', text }))
  },
  photo: (scope, name) =>
    scope.read(chatOutboxProvider).sendPhoto({ conversationId: 'chat', text: name }, new Blob([name])),
  // Corrects a message the phone has not sent itself. Its id 'known' is also what the service
  // answers with when no client id was given.
  correction: (scope, text) =>
    scope.read(chatOutboxProvider).correct({ conversationId: 'chat', id: 'known' } as ChatMessage, text),
  comment: (scope, text) => {
    const field = scope.read(commentFieldProvider('post'))
    field.write(text)
    return field.send()
  },
  storyComment: (scope, text) => {
    const words = scope.read(storyCommentWordsProvider('story').controller)
    words.write(text)
    return words.send(({ text }) =>
      scope.read(ownOutboxProvider).add(storyCommentParcels, { storyId: 'story', authorId: 'nino', text }),
    )
  },
  storyAnswer: (scope, text) => {
    const words = scope.read(storyAnswerWordsProvider('story').controller)
    words.write(text)
    return words.send(({ text }) =>
      scope.read(ownOutboxProvider).add(storyAnswerParcels, { storyId: 'story', authorId: 'nino', text }),
    )
  },
  post: (scope, name) => publish(scope, newPostProvider(++lastPage), name),
  story: (scope, name) => publish(scope, newStoryProvider(++lastPage), name),
  highlight: (scope, title) => scope.read(highlightActionsProvider).create(title, { id: 'story' } as Story),
  report: (scope, text) => {
    const words = scope.read(reportWordsProvider(reported).controller)
    words.write(text)
    return words.send(({ text: details }) =>
      scope.read(ownOutboxProvider).add(reportParcels, { ...reported, reason: 'other', details }),
    )
  },
  // The note is also the id of the case, as the reason below is that of the member. Thus words()
  // can look for a refused one by its name alone.
  decision: (scope, note) =>
    scope.read(ownOutboxProvider).add(decisionParcels, { caseId: note, made: { decision: 'dismiss', note } }),
  sanction: (scope, reason) =>
    scope
      .read(ownOutboxProvider)
      .add(sanctionParcels, { memberId: reason, sanction: { type: 'warning', reason } }),
  avatar: (scope, name) => scope.read(avatarProvider).change(name as never, {} as never),
} satisfies Record<string, (scope: Scope, name: string) => Promise<void>>

export type Way = keyof typeof ways

async function publish(scope: Scope, provider: ReturnType<typeof newPostProvider>, name: string) {
  // Held while the form is at work, and let go in the finally even if publishing fails.
  const leave = scope.listen(provider, () => {})
  const composer = scope.read(provider.controller)
  try {
    // This loop gives way to promises but not to timers. What the form waits for must be past its
    // timers before this begins, or time would stand still here.
    while (!scope.read(provider).isReady) await undefined
    composer.add([async () => ({ prepared: photoOf(name) })])
    while (scope.read(provider).items.some(({ media }) => !media)) await undefined
    await composer.publish({ caption: name, hashtags: [], tags: [] })
  } finally {
    leave()
  }
}

/** A phone with its storage. Its page may end at any moment: then nothing happens there any more. */
export class Phone {
  readonly #files = memoryFiles()
  readonly #secrets = new MemorySecrets()
  /**
   * While set, writing fails as on a full disk. Reading, removing and noting go on.
   */
  isFull = false
  readonly sent: { by: string; way: Way; name: string }[] = []
  /** The names of what was not sent, and stood in its field again. */
  readonly returned = new Set<string>()
  readonly takenBack = new Set<string>()
  readonly messages: string[] = []
  /** By name, how often the service had made the thing when its author signed out. */
  readonly forgotten = new Map<string, number>()
  page!: ReturnType<typeof startPhone>
  end = () => {}

  constructor(private readonly service: Service) {}

  start() {
    // Belongs to this one start. Work left over from an ended page stays cut off, even when the
    // next page already runs on the same files.
    let isOn = true
    const feedback = new FeedbackMessages(new DrivenLifecycle())
    // Once the page has ended, the promise stays open for good, neither kept nor broken, as for
    // code that no longer runs. If the end comes during the act, the disk has changed but the
    // caller does not hear of it.
    const late = async <T>(act: () => Promise<T>): Promise<T> => {
      await wait(2)
      if (!isOn) return new Promise<never>(() => {})
      const result = await act()
      await wait(1)
      return isOn ? result : new Promise<never>(() => {})
    }
    const change = <T>(act: () => Promise<T>) =>
      late(async () => {
        // Asked after the wait, so what counts is whether the disk is full at the moment of
        // writing.
        if (this.isFull) throw new FileError('full', '')
        return act()
      })
    const disk = this.#files
    const files: Files = {
      ...disk,
      read: path => late(() => disk.read(path)),
      open: path => late(() => disk.open(path)),
      write: (path, content) => change(() => disk.write(path, content)),
      create: (path, content) => change(() => disk.create(path, content)),
      writeAll: (folder, contents) => change(() => disk.writeAll(folder, contents)),
      remove: path => late(() => disk.remove(path)),
      removeDirectory: path => late(() => disk.removeDirectory(path)),
      keepNewest: (folder, count) => late(() => disk.keepNewest(folder, count)),
      // Noting is done at once, without a wait, so it still succeeds right before a page ends.
      note: (path, words) => void (isOn && disk.note(path, words)),
    }
    const network = new ScriptedNetwork(async sent => {
      // The service does its work even if the page ends meanwhile. Just the reply is withheld.
      const reply = await this.service.answer(sent)
      return isOn ? reply : 'silence'
    })
    this.page = startPhone(
      this.#secrets,
      override(filesProvider, () => files),
      override(fetchProvider, () => network.fetch),
      override(uploadTransportProvider, () => async request => {
        await wait(20)
        // Uploads go past the scripted network: an outage stops them, but they take none of the
        // service's faults.
        if (!this.service.isThere) throw new Error('lost')
        return { request, status: 200, headers: new Headers(), text: '' }
      }),
      override(feedbackProvider, () => ({
        show: (text, action) => {
          this.messages.push(text)
          return feedback.show(text, action)
        },
      })),
      override(mediaCompressorProvider, () => compressor),
      override(postLimitsProvider, () => ({ maxMedia: 1 }) as never),
      override(parcelKindsProvider, () => async () => parcelKinds),
    )
    const { scope } = this.page
    // Keeps the sending at work for as long as the page lives, with no screen to ask for it.
    scope.subscribe(sendingProvider, () => {})
    // The page is cut off first, so nothing that disposing sets off can still reach the disk.
    this.end = () => {
      isOn = false
      scope.dispose()
    }
  }

  get account() {
    const { state } = this.page.session
    return state.phase === 'signedIn' ? state.userId : undefined
  }

  async enter(account: string) {
    const { session } = this.page
    if (this.account === account) return
    // One account is left before the next enters. The lease is asked for after that, so it belongs
    // to the session as it is then.
    if (this.account) await session.switchAccount(undefined)
    await session.signIn(this.service.loginOf(account).tokens, {}, session.lease())
  }

  /** What has not arrived shortly after this must never arrive. */
  async signOut() {
    // Kept beforehand, since the session names no account once the sign-out is through. The
    // sign-out is not awaited: 300 ms must do for it, and then the count is taken.
    const by = this.account
    void this.page.scope.read(authActionsProvider).signOut()
    await pass(300)
    for (const each of this.sent)
      if (each.by === by) this.forgotten.set(each.name, this.service.timesMade(each.name))
  }

  async send(way: Way) {
    const { scope } = this.page
    const isForm = /post|story$/.test(way)
    // A form opens once it is known what stands in it.
    if (isForm) await scope.read(ownOutboxProvider).restored()
    // Asked after the wait above, during which the session may have ended.
    const by = this.account
    if (!by) return
    // What stands in the field gives way to the next words.
    for (const word of this.words()) this.returned.add(word)
    // The form of a post or story opens with the last one that was refused: it is sent again.
    const again = isForm && this.refused().find(({ kind }) => kind === way)
    // A new name counts what was sent before, as in 'message nino 0', so no two are alike on a
    // phone. A refused form keeps its old name and is not listed twice.
    const name = again ? nameOf(again) : `${way} ${by} ${this.sent.length}`
    if (!this.sent.some(each => each.name === name)) this.sent.push({ by, way, name })
    const isKept = await scope.read(userActionsProvider).runUserAction(() => ways[way](scope, name))
    // An action that did not succeed leaves its words with the member, so the name counts as
    // returned and not as lost.
    if (!isKept) this.returned.add(name)
  }

  /** Takes back the last thing that shows as being sent, of those that can be taken back. */
  async takeBack() {
    const outbox = this.page.scope.read(ownOutboxProvider)
    const last = outbox.state.findLast(
      ({ kind, failure }) => !failure && /^(message|comment|storyComment|post|story)$/.test(kind),
    )
    if (!last) return
    // Noted before the withdrawal is through: if the page ends in between, the member has still
    // asked for it.
    this.takenBack.add(nameOf(last))
    await outbox.withdraw(last.id)
  }

  /** The words that stand in fields again because they were not sent. */
  words() {
    const { scope } = this.page
    const fields = [
      chatWordsProvider('chat'),
      commentWordsProvider('post'),
      storyCommentWordsProvider('story'),
      storyAnswerWordsProvider('story'),
      reportWordsProvider(reported),
    ]
    const store = scope.read(localStoreProvider)
    // Reads a refused decision or sanction back from the notes of the local store, through the
    // same reader that its parcels use. Where nothing was noted, the result is empty.
    const inSheet = <Content>({ read }: ParcelKind<Content, void>, place: string) => {
      const refused = store.noted(place)
      return refused && read(Json.of(refused))
    }
    const notes = this.sent.flatMap(({ name }) => [
      inSheet(decisionParcels, refusedDecision(name))?.made.note,
      inSheet(sanctionParcels, refusedSanction(name))?.sanction.reason,
    ])
    // A field may hold several unsent texts, one to a line, so it is split to get at their names.
    // Empty lines and sheets without a note are dropped below.
    const words = fields.flatMap(field => scope.read(field).text.split('\n'))
    return [...words, ...notes].flatMap(each => each || [])
  }

  refused() {
    return this.page.scope.read(ownOutboxProvider).state.filter(({ failure }) => failure)
  }
}

/**
 * Messages and comments carry their name as text, posts and stories in the caption. A parcel with
 * neither gives an empty name.
 */
export const nameOf = ({ content }: Parcel) => {
  const { text, words } = content as { text?: string; words?: { caption: string } }
  return text ?? words?.caption ?? ''
}
