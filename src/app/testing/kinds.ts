/*
 * Maps each way of sending to a recipe with two halves: `send` drives the app's own providers as a
 * screen would, and `seen` asks the scene what came of it. `Phone` looks a recipe up through
 * `kindOf`, hands it a `Thing` and puts that thing into the scene once `send` has returned a
 * promise. The thing's name doubles as the text, caption or photo content, so it can be found
 * again at the other end. Recipes aimed at a changing place write it to `thing.target` before they
 * return, and `seen`, `left` and the phone's matching of parcels read it there later. Posts and
 * stories take a longer path, through a form that is opened, filled, published and left.
 */
import { createHash } from 'node:crypto'
import { tavoPlusColors } from '@/core/appearance/tavo_plus_color'
import { Json, type JsonObject } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import { farewells } from '@/core/outbox/farewells'
import { chatWordsProvider, type HalfWritten } from '@/core/outbox/half_written'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { repeals } from '@/core/outbox/own_record_parcels'
import type { ParcelKind } from '@/core/outbox/parcel'
import { localStoreProvider } from '@/core/storage/account_stores'
import { callEndParcels } from '@/features/calls/presentation/call_controller/call_ends'
import type { ChatMessage } from '@/features/chat/domain/chat_message'
import { chatOutboxProvider } from '@/features/chat/presentation/writing/chat_outbox'
import { liveLinesProvider, liveWordsProvider } from '@/features/live/chat/presentation/live_lines'
import { givingProvider } from '@/features/live/gifts/presentation/gift_parcels'
import { streamEndParcels } from '@/features/live/hosting/presentation/stream_ends'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import type { MediaComposer } from '@/features/media/presentation/media_composer'
import { reportParcels, reportWordsProvider } from '@/features/moderation/presentation/report_parcels'
import { notificationSettingsParcels } from '@/features/notifications/presentation/notification_settings'
import { commentWordsProvider } from '@/features/posts/presentation/comments/comment_parcels'
import { commentFieldProvider } from '@/features/posts/presentation/comments/new_comments'
import { newPostProvider } from '@/features/posts/presentation/new_post'
import { leavingPrivacyProvider, privacyParcels } from '@/features/privacy/presentation/privacy_actions'
import { avatarProvider } from '@/features/profile/presentation/photo/avatar'
import { appearanceParcels } from '@/features/profile/presentation/tavo_plus/appearance'
import { decisionParcels, refusedDecision } from '@/features/staff/presentation/cases/decision_parcels'
import { badgeParcels } from '@/features/staff/presentation/members/badge_parcels'
import { refusedSanction, sanctionParcels } from '@/features/staff/presentation/members/sanction_parcels'
import type { Story } from '@/features/stories/domain/story'
import { highlightActionsProvider } from '@/features/stories/presentation/highlights/highlight_actions'
import { newStoryProvider } from '@/features/stories/presentation/new/new_story'
import {
  storyAnswerParcels,
  storyAnswerWordsProvider,
  storyCommentParcels,
  storyCommentWordsProvider,
} from '@/features/stories/presentation/talk/story_words'
import { type ControllerProvider, provider, type Scope } from '@/platform/container/container'
import type { Scene, Thing } from './scene'
import type { Member } from './service'

/**
 * One recipe. `send` may change the thing it gets, but has to do so before it returns:
 * `Phone.send` registers the thing right after the call, without awaiting the promise. `Phone`
 * tests for `undefined` at the same moment, so a recipe must return it directly and not as the
 * result of a promise.
 */
export interface Kind {
  /** Sends it as its screen does. Undefined: that is impossible now. */
  readonly send: (scope: Scope, thing: Thing, scene: Scene) => Promise<unknown> | undefined
  /** Takes back what waits, and sends it with other words: `correct` gives these at the tap, if somebody is still there. */
  readonly change?: (scope: Scope, id: string, correct: () => string | undefined) => Promise<unknown>
  /** What others see of all that this member has sent in this way, the oldest first. */
  readonly seen: (scene: Scene, by: Member, sent: readonly Thing[]) => readonly unknown[]
  /** A new one takes the place of the last. This is there in the beginning. */
  readonly first?: unknown
  /** … also of one that still waits. If the new one is then refused, nobody knows which of the others is there. */
  readonly repeals?: true
  /** What others see in place of the name. */
  readonly shown?: (thing: Thing) => unknown
  /** What stands in its field or sheet: words that were refused stand there again. */
  readonly left?: (scope: Scope, scene: Scene, target: string) => string | undefined
  /**
   * What a refusal leaves: the thing itself in the outbox, its words in a field or sheet, or only a message. An end that is
   * refused leaves nothing: there is nothing to end.
   */
  readonly leaves: 'thing' | 'words' | 'message' | 'nothing'
}

/**
 * Finds the field at the moment of use, because the chat, stream or story it belongs to comes from
 * the scene and isn't known when the table is built.
 */
type Field = (scene: Scene) => ControllerProvider<HalfWritten>

/** Words from a field. */
const written = (
  field: Field,
  put: (scope: Scope, thing: Thing, scene: Scene) => Promise<void>,
): Pick<Kind, 'send' | 'left'> => ({
  // Types the name into the field first and then sends from there, so a refusal can leave the
  // words where `left` looks for them. `put` runs inside `words.send`, which decides what happens
  // to the text around it.
  send(scope, thing, scene) {
    const words = scope.read(field(scene).controller)
    words.write(thing.name)
    return words.send(() => put(scope, thing, scene))
  },
  // The target is ignored: the scene alone picks the field, so every target would give the same
  // text.
  left: (scope, scene) => scope.read(field(scene)).text,
})

/**
 * The parcel takes over the thing's id. `Phone` searches a parcel's id and content for a thing's
 * marks, so this is what leads from a parcel back to its thing even if the content holds no name.
 */
const add = <Content, Outcome>(
  scope: Scope,
  kind: ParcelKind<Content, Outcome>,
  content: Content,
  { id }: Thing,
) => scope.read(ownOutboxProvider).add(kind, content, { id })

/** Sets something in the member's own record, in place of what waits there. */
const set = <Change extends object>(
  scope: Scope,
  kind: ParcelKind<Change, JsonObject>,
  change: Change,
  { id }: Thing,
) => scope.read(ownOutboxProvider).replace(kind, change, repeals(change), { id })

/** What was refused and is noted for its sheet. */
function inSheet<Content>(scope: Scope, kind: ParcelKind<Content, void>, place: string) {
  // With nothing noted, the empty value is passed on unread, which is why callers continue with
  // `?.`. A noted text goes through the same `kind.read` that knows the parcel's content, so the
  // caller gets typed fields such as `made.note`.
  const refused = scope.read(localStoreProvider).noted(place)
  return refused && kind.read(Json.of(refused))
}

/**
 * Takes the member first, so that the result can go straight into `filter`. Authors are compared
 * by id, not as objects.
 */
const isBy =
  ({ id }: Member) =>
  ({ author }: { author: Member }) =>
    author.id === id
const textOf = ({ text }: { text: string }) => text

const streamEndsProvider = provider('streamEnds', ref => farewells(ref, streamEndParcels))
const callEndsProvider = provider('callEnds', ref => farewells(ref, callEndParcels))

/**
 * Leaves out the one message that `correction` rewrites. It is there from the beginning as
 * "First", so counting it here would show a text that was not sent as a message or photo.
 */
const saidTo: Kind['seen'] = (scene, by) =>
  scene
    .said(by)
    .filter(({ id }) => id !== scene.messageOf(by))
    .map(textOf)

/**
 * The last character of the name picks the colour, so it must be a digit. With five colours, a
 * name ending in 7 gives index 7 % 5 = 2. Names with the same last digit share a colour.
 */
const colourOf = ({ name }: Thing) => tavoPlusColors[Number(name.slice(-1)) % tavoPlusColors.length]!
/**
 * Turns the last digit into a two-way choice: a name ending in 7 gives true, one ending in 10
 * gives false because just the 0 counts.
 */
const isOdd = ({ name }: Thing) => Number(name.slice(-1)) % 2 === 1

/** Every way in which members send something: how its screen does it, and what others must see of it. */
export const kinds = {
  message: {
    ...written(
      ({ chatId }) => chatWordsProvider(chatId),
      (scope, { name: text }, { chatId: conversationId }) =>
        scope.read(chatOutboxProvider).send({ conversationId, text }),
    ),
    seen: saidTo,
    leaves: 'thing',
  },
  photo: {
    // The name travels twice: as the message text, which `saidTo` reads back, and as the bytes of
    // the blob, from which the phone's compressor builds a photo by reading them as text.
    send: (scope, { name }, { chatId }) =>
      scope.read(chatOutboxProvider).sendPhoto({ conversationId: chatId, text: name }, new Blob([name])),
    seen: saidTo,
    leaves: 'thing',
  },
  correction: {
    // Hands over just the two ids that locate the message, hence the cast. The message has to
    // exist before, as its id comes from the scene.
    send: (scope, { by, name }, scene) =>
      scope
        .read(chatOutboxProvider)
        .correct({ conversationId: scene.chatId, id: scene.messageOf(by) } as ChatMessage, name),
    // Gives one text, the current one, however many corrections were sent: each takes the place of
    // the last, beginning with `first`.
    seen: (scene, by) => [scene.said(by).find(({ id }) => id === scene.messageOf(by)).text],
    first: 'First',
    leaves: 'words',
  },
  liveLine: {
    ...written(
      ({ streamId }) => liveWordsProvider(streamId),
      (scope, { name }, { streamId }) => scope.read(liveLinesProvider).say(streamId, name),
    ),
    // The list is turned round because `seen` promises the oldest first.
    seen: (scene, by) => scene.listed(`live/${scene.streamId}/chat`).filter(isBy(by)).map(textOf).reverse(),
    leaves: 'thing',
  },
  liveGift: {
    // The stream is noted as the target before giving, since `seen` needs it to find the ranking
    // in which the gift counts.
    send(scope, thing, scene) {
      thing.target = scene.stream(scene.somebody().id).id
      return scope.read(givingProvider.controller).give(thing.target, { id: 'heart' } as never, 10)
    },
    // Works back from points to gifts, as the ranking holds a sum per giver and no names. This
    // needs a separate target for each gift: two gifts of 10 points in one stream would make 20,
    // and each name would then appear twice.
    seen: (scene, by, sent) =>
      sent.flatMap(({ target, name }) => {
        const paid = scene.listed(`live/${target}/gifts/ranking`).find(({ user }) => user.id === by.id)
        // Ten points make one gift: 10 points give the name once, 20 give it twice and so reveal a
        // gift that was counted double. A giver missing from the ranking gives an empty list.
        return Array(paid ? paid.points / 10 : 0).fill(name)
      }),
    leaves: 'message',
  },
  streamEnd: {
    send(scope, thing, scene) {
      // Checked before a stream is asked for, so a member who is already live gets no second one
      // and the thing stays without a target.
      if (scene.seen('live').some(({ host }: { host: Member }) => host.id === thing.by.id)) return undefined
      const { id: streamId, connectionId } = scene.stream(thing.by.id)
      thing.target = streamId
      return scope.read(streamEndsProvider).say({ streamId, connectionId, isUnused: false })
    },
    // An end has no text of its own, so the name is reported once the stream has the status that
    // the end should bring about.
    seen: (scene, _, sent) =>
      sent.flatMap(({ target, name }) => (scene.seen(`live/${target}`).status === 'ENDED' ? name : [])),
    leaves: 'nothing',
  },
  callEnd: {
    // A call that still rings makes this impossible. The check precedes the POST, so nothing has
    // been made at the service when `undefined` is returned.
    send(scope, thing, scene) {
      const { items } = scene.seen('calls', thing.by)
      if (items.some(({ status }: { status: string }) => status === 'RINGING')) return undefined
      const call = { userId: scene.somebody().id, kind: 'AUDIO', protocol: 'presence-v1' }
      // The call is made directly at the service, as the member, and not through the phone. What
      // the phone sends is just the end, with the connection id that the service gave for this
      // call.
      const { call: made, connection } = scene.service.as(thing.by, 'POST', 'calls', call)
      thing.target = made.id
      const { connectionId } = connection
      return scope.read(callEndsProvider).say({ callId: made.id, how: 'hangUp', connectionId })
    },
    // Asks as the member who called. `CANCELLED` alone counts: a call that came to its end in
    // another state doesn't show that this hang-up arrived.
    seen: (scene, by, sent) =>
      sent.flatMap(({ target, name }) =>
        scene.seen(`calls/${target}`, by).status === 'CANCELLED' ? name : [],
      ),
    leaves: 'nothing',
  },
  comment: {
    // Goes through the comment field itself, which sends what was written into it. `left` reads
    // the words from another provider, the one that keeps them for this post.
    send(scope, { name }, { postId }) {
      const field = scope.read(commentFieldProvider(postId))
      field.write(name)
      return field.send()
    },
    left: (scope, { postId }) => scope.read(commentWordsProvider(postId)).text,
    seen: (scene, by) =>
      scene.listed(`posts/${scene.postId}/comments`).filter(isBy(by)).map(textOf).reverse(),
    leaves: 'words',
  },
  storyComment: {
    ...written(
      ({ storyId }) => storyCommentWordsProvider(storyId),
      (scope, thing, { storyId, nino }) =>
        add(scope, storyCommentParcels, { storyId, authorId: nino.id, text: thing.name }, thing),
    ),
    seen: (scene, by) =>
      scene.listed(`stories/${scene.storyId}/comments`).filter(isBy(by)).map(textOf).reverse(),
    leaves: 'words',
  },
  storyAnswer: {
    ...written(
      ({ storyId }) => storyAnswerWordsProvider(storyId),
      (scope, thing, { storyId, nino }) =>
        add(scope, storyAnswerParcels, { storyId, authorId: nino.id, text: thing.name }, thing),
    ),
    // Looks in the conversation with `nino`, because the answer is addressed to the author of the
    // story and arrives there as a message.
    seen: (scene, by) => scene.said(by, scene.nino).map(textOf),
    leaves: 'words',
  },
  post: {
    // A new page number gives this sending a form of its own, apart from those that are open or
    // were open before.
    send: (scope, { name }) => publish(scope, newPostProvider(++lastPage), name),
    change: (scope, id, correct) => change(scope, newPostProvider(++lastPage), id, correct),
    // A post without a `caption` field is represented by its `text`. The default applies to
    // `undefined` alone; a `null` caption would stay `null`.
    seen: (scene, by) =>
      scene
        .listed(`users/${by.id}/posts`)
        .map(({ text, caption = text }) => caption)
        .reverse(),
    leaves: 'thing',
  },
  story: {
    send: (scope, { name }) => publish(scope, newStoryProvider(++lastPage), name),
    change: (scope, id, correct) => change(scope, newStoryProvider(++lastPage), id, correct),
    // Skips the story that `storyOf` names, the one `highlight` uses, since it was not sent in
    // this way.
    seen: (scene, by) =>
      scene
        .seen(`users/${by.id}/stories`)
        .flatMap(({ id, caption }: { id: string; caption: string }) =>
          id === scene.storyOf(by) ? [] : caption,
        ),
    leaves: 'thing',
  },
  highlight: {
    send: (scope, { by, name }, scene) =>
      scope.read(highlightActionsProvider).create(name, { id: scene.storyOf(by) } as Story),
    seen: (scene, by) =>
      scene
        .seen(`users/${by.id}/highlights`)
        .map(({ title }: { title: string }) => title)
        .reverse(),
    leaves: 'message',
  },
  report: {
    // The field belongs to one reported member, so the target is chosen first and is part of the
    // field's key. The details come from what the field hands to the callback, not from
    // `thing.name` directly.
    send(scope, thing, scene) {
      thing.target = scene.somebody().id
      const reported = { target: 'user', id: thing.target } as const
      const words = scope.read(reportWordsProvider(reported).controller)
      words.write(thing.name)
      return words.send(({ text: details }) =>
        add(scope, reportParcels, { ...reported, reason: 'other', details }, thing),
      )
    },
    left: (scope, _, id) => scope.read(reportWordsProvider({ target: 'user', id })).text,
    // Goes from each target to its case and keeps the details of this member's reports. A case can
    // hold reports by others, and `reporter` may be `null`, which matches nobody.
    seen: (scene, by, sent) =>
      sent.flatMap(({ target }) =>
        scene
          .seen(`moderation/cases/${scene.caseAbout(target)}`)
          .reports.flatMap(({ reporter, details }: { reporter: Member | null; details: string }) =>
            reporter?.id === by.id ? details : [],
          ),
      ),
    leaves: 'words',
  },
  decision: {
    // The target is the id of the case, not of the member it is about: `left` and `seen` both look
    // things up by case.
    send(scope, thing, scene) {
      thing.target = scene.caseAbout(scene.somebody().id)
      const made = { decision: 'dismiss', note: thing.name } as const
      return add(scope, decisionParcels, { caseId: thing.target, made }, thing)
    },
    left: (scope, _, target) => inSheet(scope, decisionParcels, refusedDecision(target))?.made.note,
    // A case without a resolution adds nothing to the list, so a decision that hasn't arrived is
    // simply absent.
    seen: (scene, _, sent) =>
      sent.flatMap(({ target }) => scene.seen(`moderation/cases/${target}`).resolution ?? []),
    leaves: 'words',
  },
  sanction: {
    send(scope, thing, scene) {
      thing.target = scene.somebody().id
      const sanction = { type: 'warning', reason: thing.name } as const
      return add(scope, sanctionParcels, { memberId: thing.target, sanction }, thing)
    },
    left: (scope, _, target) => inSheet(scope, sanctionParcels, refusedSanction(target))?.sanction.reason,
    // Lists every sanction of the target, whoever gave it. A target that occurred in two sent
    // things would therefore have its reasons listed twice.
    seen: (scene, _, sent) =>
      sent.flatMap(({ target }) =>
        scene
          .seen(`moderation/users/${target}`)
          .sanctions.map(({ reason }: { reason: { text: string } }) => reason.text),
      ),
    leaves: 'words',
  },
  badge: {
    // A badge carries no words, so `seen` reports the name when the profile is verified.
    send(scope, thing, scene) {
      thing.target = scene.somebody().id
      return add(scope, badgeParcels, { memberId: thing.target, isVerified: true }, thing)
    },
    seen: (scene, _, sent) =>
      sent.flatMap(({ target, name }) => (scene.seen(`profiles/${target}`).isVerified ? name : [])),
    leaves: 'message',
  },
  avatar: {
    // The name is passed where a file belongs, and the phone's compressor turns it into
    // `photoOf(name)`. Hashing the same bytes here gives the target by which `Phone` can recognise
    // a parcel that holds the photo's hash, as the thing's id is not handed over.
    send(scope, thing) {
      thing.target = photoOf(thing.name).sha256
      return scope.read(avatarProvider).change(thing.name as never, {} as never)
    },
    // Fetches the file behind the profile and cuts off the bytes that all these photos share; what
    // remains is the name. Without a picture the answer is the same "none" as in `first`.
    seen(scene, by) {
      const { avatarUrl } = scene.seen(`profiles/${by.id}`)
      return [avatarUrl ? scene.service.file(avatarUrl).slice(smallest.length) : 'none']
    },
    first: 'none',
    repeals: true,
    leaves: 'message',
  },
  appearance: {
    send: (scope, thing) => set(scope, appearanceParcels, { avatarFrame: colourOf(thing) }, thing),
    seen: (scene, by) => [scene.seen(`profiles/${by.id}`).avatarFrame ?? 'none'],
    first: 'none',
    repeals: true,
    // The profile gives the colour as the service spells it, so the expected value goes through
    // `apiName` before it can be compared.
    shown: thing => apiName(colourOf(thing)),
    leaves: 'message',
  },
  privacy: {
    send(scope, thing) {
      // While a change is just leaving, the setting takes no other one.
      if (!scope.read(ownOutboxProvider).isKnown || scope.read(leavingPrivacyProvider).callsFrom)
        return undefined
      return set(scope, privacyParcels, { callsFrom: isOdd(thing) ? 'nobody' : 'following' }, thing)
    },
    // Nobody else is told: this is what another phone of the member shows.
    seen: (scene, by) => [scene.seen('users/me', by).callsFrom],
    first: 'EVERYONE',
    repeals: true,
    // Must agree with the choice in `send`, in the service's spelling: a name ending in 3 sends
    // `nobody` and shows as `NOBODY`, one ending in 4 sends `following` and shows as `FOLLOWING`.
    shown: thing => (isOdd(thing) ? 'NOBODY' : 'FOLLOWING'),
    leaves: 'message',
  },
  notificationSettings: {
    // Always the same setting, switched by the last digit, so later changes override earlier ones.
    // It is added to the outbox like other parcels, without the replacing that `set` does.
    send: (scope, thing) =>
      add(scope, notificationSettingsParcels, { name: 'likes', isOn: isOdd(thing) }, thing),
    seen: (scene, by) => [scene.seen('notifications/settings', by).likes],
    first: true,
    shown: isOdd,
    leaves: 'message',
  },
} satisfies Record<string, Kind>

/**
 * `satisfies` checks the table without widening it, so this is the union of the exact keys and a
 * new entry becomes a `Way` by itself.
 */
export type Way = keyof typeof kinds
/**
 * Widens the entry to `Kind`, so callers can ask for optional members such as `left` or `change`
 * on any way.
 */
export const kindOf = (way: Way): Kind => kinds[way]

/** The smallest photo there is. */
const smallest = Buffer.from('UklGRhoAAABXRUJQVlA4TA0AAAAvAAAAEAcQERGIiP4HAA==', 'base64')

/** A photo with a name at its end, which no reader minds. */
export function photoOf(name: string): PreparedMedia {
  // The name must come last: `avatar` gets it back by cutting off the length of `smallest`. It
  // also makes the hash differ from name to name, while the same name gives the same hash each
  // time.
  const content = Buffer.concat([smallest, Buffer.from(name)])
  return {
    kind: 'image',
    sha256: createHash('sha256').update(content).digest('hex'),
    file: { content: new Blob([content], { type: 'image/webp' }), width: 1, height: 1 },
  }
}

/**
 * Shared by posts and stories and by all phones of the module, and not reset, so no two forms
 * opened here get the same number.
 */
let lastPage = 0

/**
 * Named after the post form but used for stories too, so both providers have to keep the same
 * shape.
 */
type Form = ReturnType<typeof newPostProvider>

/** Opens the form of a post or story, and leaves it when all is done there. */
async function inForm(scope: Scope, form: Form, act: (composer: MediaComposer) => Promise<unknown>) {
  // The listener does nothing with what it hears; it is there to hold the form open while `act`
  // runs. `finally` releases it also when publishing fails.
  const leave = scope.listen(form, () => {})
  try {
    // Each round lets waiting promise callbacks run, but no timer or disk access. The form must
    // become ready by promises alone, or this loop would not end; `Phone.send` therefore awaits
    // `restored()` before it gets here.
    while (!scope.read(form).isReady) await undefined
    await act(scope.read(form.controller))
  } finally {
    leave()
  }
}

const share = async (composer: MediaComposer, write: () => string | undefined) => {
  // Publishing has to wait until each item has its media. As above, the loop yields to promises
  // and not to timers.
  while (composer.state.items.some(({ media }) => !media)) await undefined
  // Asked for as late as possible, after the media are ready, because `correct` decides at this
  // moment whether the member is still there. Without a caption nothing is published, and the
  // promise still resolves.
  const caption = write()
  if (caption) await composer.publish({ caption, hashtags: [], tags: [] })
}

const publish = (scope: Scope, form: Form, name: string) =>
  inForm(scope, form, composer => {
    // The photo is handed over already prepared, so the compressor has no part in it.
    composer.add([async () => ({ prepared: photoOf(name) })])
    return share(composer, () => name)
  })

const change = (scope: Scope, form: Form, id: string, correct: () => string | undefined) =>
  inForm(scope, form, async composer => {
    // Looks the parcel up among what this form says is waiting, since it may have left the outbox
    // after `Phone.change` picked it.
    const waiting = composer.state.waiting.find(each => each.id === id)
    // A form in which something refused stands shows nothing else, and what has just arrived can't be changed.
    if (!waiting || composer.state.refused) return
    await composer.change(waiting)
    // The state is read anew: after a successful `change` the old thing stands in the form as a
    // refused one would. If it doesn't, it was too late to take it back. Then `correct` isn't
    // called, so the phone doesn't note the old thing as taken back and nothing new is sent.
    if (composer.state.refused) await share(composer, correct)
  })
