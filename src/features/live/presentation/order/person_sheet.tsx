/*
 * Shows the actions on one person as a sheet of rows. The outer component takes the facts once and
 * the inner one turns them into rows, asking the domain which actions apply and adding icon, label
 * and subtitle. What is picked goes to `choose`; nothing is carried out here.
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
  Trash2,
  TriangleExclamationPoint,
  UserRound,
  UserRoundMinus,
  UserRoundPlus,
  Video,
  VideoOff,
} from 'lucide-react'
import { useState } from 'react'
import { ActionSheet } from '@/app/widgets/dialogs/action_sheet'
import { useTexts } from '@/core/l10n/react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useScope } from '@/platform/container/react'
import { actionsOn, type PersonAction, type PersonFacts } from '../../domain/person_actions'
import { personFactsProvider } from './person_facts'
import { personTexts } from './person_texts'
import { useOrderNow } from './use_order_now'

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

/**
 * Rows that are marked as destructive in the sheet.
 */
const destructive: readonly PersonAction[] = ['closeStreams', 'ban', 'deleteLine']

interface PersonSheetProps {
  person: UserSummary
  /** They were found by something that they have said. */
  hasLine: boolean
  choose: (action: PersonAction) => void
}

/** What the member can do about somebody in a stream, as it was known when they asked: no row moves under a finger. */
export function PersonSheet({ streamId, ...props }: PersonSheetProps & { streamId: string }) {
  const scope = useScope()
  // The initialiser runs on the first render only. Another person passed to a mounted sheet would
  // still get the facts of the first, so each person needs a mount of their own.
  const [facts] = useState(() => scope.read(personFactsProvider({ streamId, userId: props.person.id })))
  // For the next look.
  useOrderNow(streamId)
  return <PersonActions facts={facts} {...props} />
}

export function PersonActions({ facts, person, hasLine, choose }: PersonSheetProps & { facts: PersonFacts }) {
  const t = useTexts(personTexts)
  const { displayName: name, username } = person
  // The last two stand after the spread and so win over it: one depends on how far the ban
  // reaches, the other on the name.
  const labels: Record<PersonAction, string> = {
    ...t.labels,
    letBack: facts.ban === 'host' ? t.openStreams : t.letBack,
    deleteLine: t.deleteLine(name),
  }
  // The wider type lets every action be looked up, though not each has a subtitle.
  const means: Partial<Record<PersonAction, string>> = t.means
  // Somebody without a username can't be mentioned, so that row is dropped whatever the facts
  // allow.
  const actions = actionsOn(facts, hasLine)
    .filter(action => action !== 'mention' || username !== undefined)
    .map(action => ({
      icon: icons[action],
      label: labels[action],
      value: action,
      destructive: destructive.includes(action),
      ...(means[action] && { subtitle: means[action] }),
    }))
  return <ActionSheet name={name} actions={actions} choose={choose} />
}
