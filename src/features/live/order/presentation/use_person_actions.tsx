/*
 * Opens the sheet about a person, waits for the chosen action and runs it. The sheet only names
 * the action; the table `run` maps that name to a controller, the service or another dialog. Mutes
 * and bans ask once more before anything is sent. Everything chosen runs inside `runUserAction`,
 * so the steps let their failures through instead of catching them.
 */
import { Timer } from 'lucide-react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { Events } from '@/core/events'
import { useTexts } from '@/core/l10n/react'
import { useReport } from '@/features/moderation/presentation/use_report'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { family } from '@/platform/container/container'
import { useScope } from '@/platform/container/react'
import { withoutLine } from '../../domain/said_lines'
import type { LiveChatMessage } from '../../domain/stream_details'
import { saidLinesProvider } from '../../presentation/said_lines'
import { liveSeatsProvider } from '../../stage/presentation/live_seats'
import { orderRepositoryProvider } from '../data/order_repository'
import type { PersonAction } from '../domain/person_actions'
import { muteLengths } from '../domain/restriction'
import { chatSpeechProvider } from './chat_speech'
import { liveModeratorsProvider, liveRestrictionsProvider } from './live_order'
import { PersonSheet } from './person_sheet'
import { personTexts } from './person_texts'

/** Tells the field of the chat, if it is on the screen, the username of somebody to address. */
export const addressedProvider = family('liveAddressed', () => new Events<string>())

/** All that can be done about somebody in a stream, and about a line of theirs if they were found by it. */
export function usePersonActions(streamId: string) {
  const t = useTexts(personTexts)
  const scope = useScope()
  const { showAppSheet, showActionSheet, showConfirmDialog } = useDialogs()
  const { runUserAction, showFeedback } = useUserActions()
  const openProfile = useOpenProfile()
  const report = useReport()

  return async (person: UserSummary, line?: LiveChatMessage) => {
    const { id, displayName: name } = person
    // Read only by the actions that need them: other members may not ask the service for these.
    const restrictions = () => scope.read(liveRestrictionsProvider(streamId).controller)
    const moderators = () => scope.read(liveModeratorsProvider(streamId).controller)
    const seats = () => scope.read(liveSeatsProvider(streamId).controller)
    const speech = () => scope.read(chatSpeechProvider(streamId).controller)
    const service = scope.read(orderRepositoryProvider)

    const mute = async () => {
      // The minutes are wrapped in an object because the length for the whole stream has none: `{
      // minutes }` is truthy even then, and so differs from a sheet closed without a choice.
      const lengths = muteLengths.map(minutes => ({
        ...{ icon: Timer, label: t.lengths[minutes ?? 'whole'], value: { minutes } },
      }))
      const length = await showActionSheet(t.labels.mute, lengths)
      if (length) await restrictions().mute(id, length.minutes)
    }
    // Shared by `ban` and `closeStreams`, which send the same request and differ only in the
    // question asked.
    const ban = async (question: { title: string; message: string; confirm: string }) => {
      if (await showConfirmDialog(question)) await restrictions().setBanned(id, true)
    }
    // The type demands an entry for each action, so a new one does not compile until it is handled
    // here. Controllers are fetched inside the functions, when an action runs.
    const run: Record<PersonAction, () => unknown> = {
      // `PersonActions` drops this action for people without a username, which is what makes the
      // `!` hold.
      mention: () => scope.read(addressedProvider(streamId)).tell(person.username!),
      profile: () => openProfile(person),
      async invite() {
        await seats().invite(person)
        // Reached only if the invitation went through; a failure skips the feedback. The feedback
        // itself is not waited for.
        void showFeedback(t.invited(name))
      },
      uninvite: () => seats().cancelInvitation(person),
      takeOff: () => seats().takeOff(person),
      voice: () => speech().setVoiced(id, true),
      unvoice: () => speech().setVoiced(id, false),
      // Takes the whole person, not just the id, because `LiveModerators` puts them into its list
      // itself. The restrictions are read anew after a change, so an id is enough there.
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
      async deleteLine() {
        // The service comes first: if it refuses, the line stays in the chat. The `!` counts on
        // this action being offered only when the sheet was opened with a line.
        await service.deleteLine(streamId, line!.id)
        scope.read(saidLinesProvider(streamId).controller).update(lines => withoutLine(lines, line!.id))
      },
      reportLine: () => report({ target: 'liveChatMessage', id: line!.id }).value(),
    }
    const action = await showAppSheet<PersonAction>(choose => (
      <PersonSheet streamId={streamId} person={person} hasLine={line !== undefined} choose={choose} />
    ))
    // Nothing runs if the sheet was closed without a choice.
    if (action) await runUserAction(run[action])
  }
}
