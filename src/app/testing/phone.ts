import { vi } from 'vitest'
import { sessionUserIdProvider } from '@/core/auth/session'
import { MemorySecrets } from '@/core/auth/testing'
import { feedbackProvider } from '@/core/errors/feedback'
import { userActionsProvider } from '@/core/errors/user_actions'
import { isReopened } from '@/core/outbox/outbox'
import { ownOutboxProvider, ownParcelsProvider, unfinishedProvider } from '@/core/outbox/own_outbox'
import type { Parcel } from '@/core/outbox/parcel'
import { parcelKindsProvider } from '@/core/outbox/parcel_kinds'
import { sendingProvider } from '@/core/outbox/sending'
import { startPhone } from '@/core/testing'
import { authActionsProvider } from '@/features/auth/data/auth_actions'
import { type MediaCompressor, mediaCompressorProvider } from '@/features/media/data/media_compressor'
import { postLimitsProvider } from '@/features/posts/domain/post_limits'
import { override } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { type Files, filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { uploadTransportProvider } from '@/platform/http/upload_transport'
import { DrivenLifecycle } from '@/platform/page/lifecycle'
import { wait } from '@/platform/time/timers'
import { parcelKinds } from '../parcel_kinds'
import { FeedbackMessages } from '../widgets/feedback/feedback_messages'
import { type Kind, kindOf, kinds, photoOf, type Way } from './kinds'
import type { Scene, Thing } from './scene'
import type { Member } from './service'

export const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

export const settled = async (work: Promise<unknown>) => {
  let isOver = false
  void work.then(() => (isOver = true))
  for (let i = 0; !isOver; i++) await (i < 1_000 ? pass(20) : Promise.reject(new Error('It hangs')))
}

const compressor = {
  preparePhoto: async photo => photoOf(await photo.text()),
  prepareAvatar: async photo => photoOf(photo as never),
} as Partial<MediaCompressor> as MediaCompressor

/** A phone with its storage. Its page may end at any moment: then nothing happens there any more. */
export class Phone {
  readonly #files = memoryFiles()
  readonly #secrets = new MemorySecrets()
  isFull = false
  /** The names of what was not sent, and stood in its field again. */
  readonly returned = new Set<string>()
  readonly takenBack = new Set<string>()
  readonly sentAgain = new Set<Thing>()
  /** The names of what was refused, and whether the service may have had it before. */
  readonly refused = new Map<string, boolean>()
  readonly messages: string[] = []
  page!: ReturnType<typeof startPhone>
  end = () => {}
  #menu: (() => Promise<void>) | undefined
  /** The forms of posts and stories that are open. In one that changes something, nothing else is written meanwhile. */
  #forms = { open: 0, isChanging: false }

  constructor(private readonly scene: Scene) {}

  start() {
    let isOn = true
    this.#forms = { open: 0, isChanging: false }
    const feedback = new FeedbackMessages(new DrivenLifecycle())
    const late = async <T>(act: () => Promise<T>): Promise<T> => {
      await wait(2)
      if (!isOn) return new Promise<never>(() => {})
      const result = await act()
      await wait(1)
      return isOn ? result : new Promise<never>(() => {})
    }
    const change = <T>(act: () => Promise<T>) =>
      late(async () => {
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
      note: (path, words) => void (isOn && disk.note(path, words)),
    }
    const network = new ScriptedNetwork(async sent => {
      const reply = await this.scene.service.answer(sent)
      return isOn ? reply : 'silence'
    })
    this.page = startPhone(
      this.#secrets,
      override(filesProvider, () => files),
      override(fetchProvider, () => network.fetch),
      override(uploadTransportProvider, () => request => this.scene.service.receive(request)),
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
    scope.subscribe(sendingProvider, () => {})
    // A menu goes with the pages of its session, whoever ends that.
    scope.listen(sessionUserIdProvider, () => (this.#menu = undefined))
    scope.listen(ownParcelsProvider, parcels => {
      for (const parcel of parcels ?? []) {
        const thing = parcel.failure && !isReopened(parcel.failure) && this.#thingOf(parcel)
        if (thing) this.refused.set(thing.name, !!parcel.doubtfulSince)
      }
    })
    this.end = () => {
      isOn = false
      this.#menu = undefined
      scope.dispose()
    }
  }

  /**
   * Whether a member has heard that others still see what they took back: the service has refused to remove it, as it
   * does to who keeps no order in a stream.
   */
  get isToldOfRest() {
    return this.messages.some(each => each.startsWith("Couldn't delete"))
  }

  get member(): Member | undefined {
    const { state } = this.page.session
    const { anna, boris } = this.scene.members
    return state.phase === 'signedIn' ? [anna, boris].find(({ id }) => id === state.userId) : undefined
  }

  async enter(member: Member) {
    const { session } = this.page
    if (this.member === member) return
    if (this.member) await session.switchAccount(undefined)
    const { tokens } = this.scene.service.loginOf(member)
    await session.signIn(tokens, {}, session.lease())
  }

  /**
   * Gives what others may go on seeing though it was taken back, as the member is told before they go. Undefined: their
   * login has ended before they could go.
   */
  async signOut(): Promise<string | undefined> {
    const { scope } = this.page
    const { notTakenBack } = await scope.read(unfinishedProvider)()
    if (!this.member) return undefined
    await scope.read(authActionsProvider).signOut()
    return notTakenBack
  }

  async send(way: Way) {
    const { scope } = this.page
    const isForm = way === 'post' || way === 'story'
    // A form opens once it is known what stands in it.
    if (isForm) await scope.read(ownOutboxProvider).restored()
    const by = this.member
    const forms = this.#forms
    if (!by || (isForm && forms.isChanging)) return
    // What stands in the field gives way to the next words.
    for (const words of this.words()) this.returned.add(words)
    // The form of a post or story opens with the last one that was refused: it is sent again, and once at a time.
    const again = isForm && this.#kept().find(thing => thing.way === way)
    if (again && forms.open > 0) return
    if (again) {
      this.sentAgain.add(again)
      this.returned.delete(again.name)
    }
    const thing = again || this.scene.thing(by, way)
    if (isForm) forms.open++
    const sending = scope.read(userActionsProvider).runUserAction(async () => {
      const sent = kindOf(way).send(scope, thing, this.scene)
      if (sent) this.scene.put(thing)
      await sent
    })
    if (!(await sending)) this.returned.add(thing.name)
    if (isForm) forms.open--
  }

  /** Opens the menu of the last thing that shows as being sent, of those that can be taken back. */
  openMenu() {
    const outbox = this.page.scope.read(ownOutboxProvider)
    const parcel = outbox.state.findLast(each => !each.failure && outbox.kindOf(each).recall)
    const thing = parcel && this.#thingOf(parcel)
    if (!thing) return
    this.#menu = () => {
      this.takenBack.add(thing.name)
      return outbox.withdraw(parcel.id)
    }
  }

  /** Chooses so in the menu that is open, though the thing may have arrived since. */
  async takeBack() {
    if (!this.#menu) this.openMenu()
    const chosen = this.#menu
    this.#menu = undefined
    await chosen?.()
  }

  /** Changes the last thing that waits, of those that a form opens again. */
  async change() {
    const { scope } = this.page
    const by = this.member
    const parcel = scope.read(ownOutboxProvider).state.findLast(each => !each.failure && this.#changeOf(each))
    const before = parcel && this.#thingOf(parcel)
    const forms = this.#forms
    if (!by || !before || forms.open > 0) return
    Object.assign(forms, { open: 1, isChanging: true })
    const thing = this.scene.thing(by, before.way)
    const correct = () => {
      if (this.member !== by) return undefined
      this.takenBack.add(before.name)
      // It may arrive later than others that were sent since.
      this.sentAgain.add(thing)
      this.scene.put(thing)
      return thing.name
    }
    const changing = scope
      .read(userActionsProvider)
      .runUserAction(() => this.#changeOf(parcel)!(scope, parcel.id, correct))
    if (!(await changing)) this.returned.add(thing.name)
    Object.assign(forms, { open: 0, isChanging: false })
  }

  #changeOf = ({ kind }: Parcel) => (kinds as Record<string, Kind>)[kind]?.change

  /** The names of what the member finds again because it was not sent, in fields, sheets and lists. */
  found = () => [...this.words(), ...this.#kept().map(({ name }) => name)]

  words(): string[] {
    const { scope } = this.page
    const { things } = this.scene
    return Object.entries(kinds as Record<string, Kind>).flatMap(([way, { left }]) => {
      const targets = new Set(['', ...things.flatMap(each => (each.way === way ? each.target : []))])
      return [...targets].flatMap(
        target => left?.(scope, this.scene, target)?.split('\n').filter(Boolean) ?? [],
      )
    })
  }

  #kept(): Thing[] {
    const parcels = this.page.scope.read(ownOutboxProvider).state
    return parcels.flatMap(parcel => (parcel.failure && this.#thingOf(parcel)) || [])
  }

  #thingOf({ id, content }: Parcel): Thing | undefined {
    const text = JSON.stringify([id, content])
    return this.scene.things.find(({ id, name, target }) =>
      [id, name, target].some(mark => mark && text.includes(mark)),
    )
  }
}
