/*
 * Gives a function that asks what to do about a person and then does it. It reads the facts once,
 * builds a table with a handler for each action, and offers the rows that the domain allows for
 * these facts. The picked handler is run by `runUserAction`, further questions included, so a
 * failure at any step reaches that one place. Restrictions, moderators, seats and speech are
 * changed through their controllers, while warnings and deleted lines go straight to the service.
 */
import {
  CircleX,
  Flag,
  MessageSquare,
  MessageSquareOff,
  MicOff,
  Reply,
  ShieldMinus,
  ShieldPlus,
  Speech,
  Timer,
  Trash2,
  TriangleExclamationPoint,
  UserRound,
  UserRoundMinus,
  UserRoundPlus,
  Video,
  VideoOff,
} from 'lucide-react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { countLetters } from '@/core/letters'
import { useReport } from '@/features/moderation/presentation/use_report'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { useScope } from '@/platform/container/react'
import { orderRepositoryProvider } from '../../data/order_repository'
import { liveLimitsProvider } from '../../domain/live_limits'
import { insertMention } from '../../domain/live_mentions'
import { muteLengths } from '../../domain/live_order'
import type { LiveChatMessage } from '../../domain/live_room'
import { withoutMessage } from '../../domain/live_room_state'
import { actionsOn, type PersonAction } from '../../domain/person_actions'
import { liveWordsProvider } from '../live_lines'
import { liveRoomProvider } from '../live_room'
import { liveSeatsProvider } from '../seats/live_seats'
import { chatSpeechProvider } from '../speech/chat_speech'
import { mentionTexts } from '../widgets/live_chat_input'
import { liveModeratorsProvider, liveRestrictionsProvider } from './live_order'
import { personFactsProvider } from './person_facts'

/**
 * Looked up by action, so a new action needs an entry here as well as a handler and a label.
 */
const icons = {
  mention: Reply,
  profile: UserRound,
  invite: Video,
  uninvite: CircleX,
  takeOff: VideoOff,
  voice: Speech,
  unvoice: MicOff,
  appoint: ShieldPlus,
  dismiss: ShieldMinus,
  letBack: UserRoundPlus,
  closeStreams: UserRoundMinus,
  warn: TriangleExclamationPoint,
  mute: MessageSquareOff,
  unmute: MessageSquare,
  ban: UserRoundMinus,
  deleteLine: Trash2,
  reportLine: Flag,
}

const destructive: readonly PersonAction[] = ['closeStreams', 'ban', 'deleteLine']

/** All that can be done about somebody in a stream, and about a line of theirs if they were found by it. */
export function usePersonActions(streamId: string) {
  const t = useTexts(personTexts)
  const { tooLong } = useTexts(mentionTexts)
  const scope = useScope()
  const { showActionSheet, showConfirmDialog } = useDialogs()
  const { runUserAction, showFeedback } = useUserActions()
  const openProfile = useOpenProfile()
  const report = useReport()

  // Adds the mention to the draft as it is when the row is picked. A draft that would grow too
  // long is left untouched.
  const mention = ({ username }: UserSummary) => {
    const { text } = scope.read(liveWordsProvider(streamId))
    // Start and end are both the length of the text: an empty selection at the end, so nothing
    // that was written is replaced.
    const { text: addressed } = insertMention({ text, start: text.length, end: text.length }, username!)
    // A text of exactly `chatMax` letters still fits; one letter more brings the feedback instead.
    if (countLetters(addressed) > scope.read(liveLimitsProvider).chatMax) void showFeedback(tooLong)
    else scope.read(liveWordsProvider(streamId).controller).write(addressed)
  }

  return async (person: UserSummary, line?: LiveChatMessage) => {
    const { id, displayName: name, username } = person
    // Read, not watched: rows and labels all rest on this one moment, even if something changes
    // while the sheet is open.
    const facts = scope.read(personFactsProvider({ streamId, userId: id }))
    // Only those who may ask for them have these.
    const restrictions = () => scope.read(liveRestrictionsProvider(streamId).controller)
    // Like its neighbours, a function, so the controller is read only when a handler needs it.
    const moderators = () => scope.read(liveModeratorsProvider(streamId).controller)
    const seats = () => scope.read(liveSeatsProvider(streamId).controller)
    const speech = () => scope.read(chatSpeechProvider(streamId).controller)
    const service = scope.read(orderRepositoryProvider)

    const mute = async () => {
      // The number is wrapped in an object because the length for the whole stream has none. For
      // 10 the row says 'For 10 minutes' and gives `{ minutes: 10 }`; a missing number takes the
      // label `whole`.
      const lengths = muteLengths.map(minutes => ({
        ...{ icon: Timer, label: t.lengths[minutes ?? 'whole'], value: { minutes } },
      }))
      const length = await showActionSheet(t.labels.mute, lengths)
      // Tests the wrapper, not the minutes: the whole stream passes, and a sheet closed without a
      // choice sends nothing.
      if (length) await restrictions().mute(id, length.minutes)
    }
    // Shared by `closeStreams` and `ban`. They differ in the words of the question alone, and
    // without a yes nothing is sent.
    const ban = async (question: { title: string; message: string; confirm: string }) => {
      if (await showConfirmDialog(question)) await restrictions().setBanned(id, true)
    }
    // The record type demands a handler for every action. Building the table runs none of them.
    const run: Record<PersonAction, () => unknown> = {
      mention: () => mention(person),
      profile: () => openProfile(person),
      // The feedback waits for the service: if the invitation fails, the error leaves here first
      // and nobody is told that it was sent.
      async invite() {
        await seats().invite(person)
        void showFeedback(t.invited(name))
      },
      uninvite: () => seats().cancelInvitation(person),
      takeOff: () => seats().takeOff(person),
      voice: () => speech().setVoiced(id, true),
      unvoice: () => speech().setVoiced(id, false),
      appoint: () => moderators().set(person, true),
      dismiss: () => moderators().set(person, false),
      letBack: () => restrictions().setBanned(id, false),
      closeStreams: () =>
        ban({ title: t.closeQuestion(name), message: t.closeMeans, confirm: t.labels.closeStreams }),
      async warn() {
        await service.warn(streamId, id)
        void showFeedback(t.warned)
      },
      mute,
      unmute: () => restrictions().unmute(id),
      ban: () => ban({ title: t.banQuestion(name), message: t.banMeans, confirm: t.labels.ban }),
      // The service comes first. If it refuses, the line stays in the room; otherwise it is taken
      // out here without waiting for news of it.
      async deleteLine() {
        await service.deleteLine(streamId, line!.id)
        scope.read(liveRoomProvider(streamId).controller).update(room => withoutMessage(room, line!.id))
      },
      reportLine: () => report({ target: 'liveChatMessage', id: line!.id }).value(),
    }
    // `t.labels` lacks these two, since they depend on the case. With a ban of scope 'host' the
    // row speaks of the streams, with any other of this stream.
    const labels: Record<PersonAction, string> = {
      ...t.labels,
      letBack: facts.ban === 'host' ? t.openStreams : t.letBack,
      deleteLine: t.deleteLine(name),
    }
    const means: Partial<Record<PersonAction, string>> = t.means
    // Dropping the mention for people without a username is what allows `username!` in `mention`.
    // Whether there is a line is passed on too, as the handlers for lines rely on one.
    const actions = actionsOn(facts, line !== undefined)
      .filter(action => action !== 'mention' || username !== undefined)
      .map(action => ({
        icon: icons[action],
        label: labels[action],
        value: action,
        destructive: destructive.includes(action),
        ...(means[action] && { subtitle: means[action] }),
      }))
    // Others decide there, too: by the next time it is known.
    if (facts.isKeeper) restrictions().upkeep.mayHaveChanged()
    const action = await showActionSheet(name, actions)
    // The handler is passed, not called, so that `runUserAction` covers all of it. Closing the
    // sheet without a choice ends here.
    if (action) await runUserAction(run[action])
  }
}

/**
 * Standing below the hook is fine, as it is read only when the hook runs, after the module has
 * loaded. The keys of `lengths` are the minutes of `muteLengths`, with `whole` for the one without
 * a number: a new length needs a label in both languages.
 */
const personTexts = texts({
  en: {
    labels: {
      mention: 'Mention',
      profile: 'Open profile',
      invite: 'Invite on air',
      uninvite: 'Withdraw the invitation',
      takeOff: 'Take off air',
      voice: 'Read their messages aloud',
      unvoice: 'Stop reading their messages aloud',
      appoint: 'Make a moderator',
      dismiss: 'Remove as moderator',
      closeStreams: 'Close my streams to them',
      warn: 'Warn',
      mute: "Don't let them write",
      unmute: 'Let them write',
      ban: 'Remove from this stream',
      reportLine: 'Report the message',
    },
    openStreams: 'Let back to the streams',
    letBack: 'Let back to this stream',
    // A function, since the name stands at a different place in each language.
    deleteLine: (name: string) => `Delete ${name}'s message`,
    means: {
      voice: 'Your phone reads their messages aloud to you',
      appoint: 'They can delete messages in the chat',
    },
    // Title of the confirmation; `closeMeans` is the message below it and tells how far the step
    // reaches, which the title does not.
    closeQuestion: (name: string) => `Close your streams to ${name}?`,
    closeMeans: 'Neither this stream nor the ones to come, until you let them back.',
    banQuestion: (name: string) => `Remove ${name} from this stream?`,
    banMeans: "They can't come back to this stream; the host's next ones stay open.",
    invited: (name: string) => `${name} is invited on air`,
    warned: 'Warning sent',
    lengths: {
      1: 'For a minute',
      10: 'For 10 minutes',
      60: 'For an hour',
      whole: 'To the end of the stream',
    },
  },
  ru: {
    labels: {
      mention: 'Обратиться',
      profile: 'Открыть профиль',
      invite: 'Пригласить в эфир',
      uninvite: 'Отозвать приглашение',
      takeOff: 'Убрать из эфира',
      voice: 'Озвучивать сообщения',
      unvoice: 'Не озвучивать сообщения',
      appoint: 'Сделать модератором',
      dismiss: 'Снять модератора',
      closeStreams: 'Закрыть мои эфиры',
      warn: 'Предупредить',
      mute: 'Запретить писать',
      unmute: 'Разрешить писать',
      ban: 'Удалить с этого эфира',
      reportLine: 'Пожаловаться на сообщение',
    },
    openStreams: 'Открыть эфиры снова',
    letBack: 'Вернуть в эфир',
    deleteLine: name => `Удалить сообщение ${name}`,
    means: {
      voice: 'Их сообщения телефон читает вслух вам',
      appoint: 'Могут удалять сообщения в чате',
    },
    closeQuestion: name => `Закрыть мои эфиры для ${name}?`,
    closeMeans: 'Ни этот эфир, ни следующие смотреть не получится, пока вы не откроете их снова.',
    banQuestion: name => `Удалить ${name} с этого эфира?`,
    banMeans: 'Вернуться в этот эфир не получится. Следующие эфиры ведущего останутся открыты.',
    invited: name => `${name} приглашён(а) в эфир`,
    warned: 'Предупреждение отправлено',
    lengths: { 1: 'На минуту', 10: 'На 10 минут', 60: 'На час', whole: 'До конца эфира' },
  },
})
