/*
 * Lists what can be done about one person in a stream, and passes the chosen action on without
 * carrying it out. `PersonSheet` watches the facts and holds a copy that follows them only while
 * the sheet settles. `PersonActions` turns that copy into rows with icon, label and explanation.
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
import { useEffect, useState } from 'react'
import { ActionSheet } from '@/app/widgets/dialogs/action_sheet'
import { useTexts } from '@/core/l10n/react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useWatch } from '@/platform/container/react'
import { after } from '@/platform/time/timers'
import { actionsOn, type PersonAction, type PersonFacts } from '../domain/person_actions'
import { personFactsProvider } from './person_facts'
import { personTexts } from './person_texts'
import { useOrderNow } from './use_order_now'

/**
 * Every action needs an icon here, as the rows look it up without a fallback.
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

interface PersonSheetProps {
  person: UserSummary
  /** The sheet was opened at a line of theirs. */
  hasLine: boolean
  choose: (action: PersonAction) => void
}

/** In milliseconds: the sheet is still on its way, and no finger has found a row yet. */
const settling = 300

/** What the member can do about somebody in a stream. What comes later waits for the next look: no row moves under a finger. */
export function PersonSheet({ streamId, ...props }: PersonSheetProps & { streamId: string }) {
  useOrderNow(streamId)
  const now = useWatch(personFactsProvider({ streamId, userId: props.person.id }))
  const [facts, show] = useState(now)
  const [isSettled, settle] = useState(false)
  // `after` returns what cancels the timer, and the effect hands it to React as its cleanup, so a
  // sheet closed early sets no state.
  useEffect(() => after(settling, () => settle(true)), [])
  // Sets state while rendering, so React starts over before old rows are drawn; the comparison
  // ends the loop. Facts that come after 200 milliseconds are still shown, those after 400 are
  // not.
  if (!isSettled && facts !== now) show(now)
  return <PersonActions facts={facts} {...props} />
}

export function PersonActions({ facts, person, hasLine, choose }: PersonSheetProps & { facts: PersonFacts }) {
  const t = useTexts(personTexts)
  const { displayName: name, username } = person
  // A ban by the host covers their streams rather than just this one, so lifting it has its own
  // label.
  const labels: Record<PersonAction, string> = {
    ...t.labels,
    letBack: facts.ban === 'host' ? t.openStreams : t.letBack,
    deleteLine: t.deleteLine(name),
  }
  // Widened so that actions without an explanation can be looked up, too; they get no subtitle.
  const means: Partial<Record<PersonAction, string>> = t.means
  // A mention needs a username, and `usePersonActions` relies on this filter when it uses one
  // unchecked.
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
