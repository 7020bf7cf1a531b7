/*
 * Draws the sheet in which a host answers asks, takes guests off air, withdraws invitations and
 * goes on to a second sheet to invite somebody. SeatsSheet watches the seats of one stream and
 * shows either the stage or a placeholder for loading and failure. SeatsView gets the stage and
 * its operations as props, so it touches no provider itself. The buttons hand the whole user to an
 * operation and change no list here: a person leaves or changes section when a new stage comes
 * down from the provider.
 */
import { UserRoundPlus } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { Rows } from '@/app/widgets/paged/rows'
import { ListRow } from '@/app/widgets/rows/list_row'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { ContentToCome, EmptyHint } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import type { HostStage } from '../domain/host_stage'
import { CallOnStageSheet } from './call_on_stage_sheet'
import { type LiveSeats, liveSeatsProvider } from './live_seats'
import styles from './seats.module.css'

const seatTexts = texts({
  en: {
    title: 'Guests',
    invite: 'Invite on air',
    whom: 'Someone you follow each other with, even if not watching',
    closed: 'Do not disturb',
    noAsks: 'No asks reach you while it is on',
    asking: 'Asking to join',
    decline: 'Decline',
    accept: 'Take on air',
    onAir: 'On air',
    takeOff: 'Take off air',
    invited: 'Invited',
    withdraw: 'Withdraw',
    nobody:
      'Nobody is asking yet. Invite a viewer (tap them in the chat or the viewer list) or someone you follow each other with.',
  },
  ru: {
    title: 'Гости',
    invite: 'Пригласить в эфир',
    whom: 'Взаимного подписчика, даже если он не смотрит',
    closed: 'Не беспокоить',
    noAsks: 'Заявки не приходят, пока включено',
    asking: 'Просятся в эфир',
    decline: 'Отклонить',
    accept: 'Взять в эфир',
    onAir: 'В эфире',
    takeOff: 'Убрать из эфира',
    invited: 'Приглашены',
    withdraw: 'Отозвать',
    nobody:
      'Пока никто не просится. Позовите зрителя (нажмите на него в чате или в списке зрителей) или взаимного подписчика.',
  },
})

/** Who is on stage with the host, who wants to be, and whom the host wants there. */
export function SeatsSheet({ streamId }: { streamId: string }) {
  const t = useTexts(seatTexts)
  // A value wins over error and busy. If a refresh fails while the last stage is still held, the
  // lists stay on screen; the placeholder with its retry shows only as long as there is no value.
  const { value, error, busy } = useWatch(liveSeatsProvider(streamId))
  const seats = useOperations(liveSeatsProvider(streamId))
  const { showAppSheet } = useDialogs()
  // The promise is dropped, so nothing here waits for the second sheet to close. Whoever is
  // invited there appears in this sheet through the watched value.
  const invite = () => void showAppSheet(() => <CallOnStageSheet streamId={streamId} />, { isTall: true })
  return (
    <>
      <AppSheetHeader title={t.title} />
      <div className={styles.list}>
        {value ? (
          <SeatsView stage={value} seats={seats} invite={invite} />
        ) : (
          <ContentToCome error={error} busy={busy} onRetry={() => seats.refresh()} />
        )}
      </div>
    </>
  )
}

interface SeatsViewProps {
  stage: HostStage
  /**
   * SeatsView hands setClosed to the switch without its object, so whoever supplies these must
   * give functions that work without `this`. The narrow type lets the view be drawn with five
   * plain functions.
   */
  seats: Pick<LiveSeats, 'acceptAsk' | 'declineAsk' | 'takeOff' | 'cancelInvitation' | 'setClosed'>
  invite: () => void
}

/**
 * Asks come first, as they wait for an answer, then guests, then invitations. The invite row and
 * the switch stay in place even when all three lists are empty.
 */
export function SeatsView({ stage: { guests, asks, invites, closed }, seats, invite }: SeatsViewProps) {
  const t = useTexts(seatTexts)
  // Counts people, not the switch: 0 guests, 0 asks and 1 invitation give 1, so the hint stays
  // away, while three empty lists show it even if `closed` is on.
  const isEmpty = guests.length + asks.length + invites.length === 0
  return (
    <>
      <ListRow
        icon={<UserRoundPlus color="var(--accent)" aria-hidden="true" />}
        title={t.invite}
        subtitle={t.whom}
        onClick={invite}
      />
      <AppSwitchListTile title={t.closed} subtitle={t.noAsks} value={closed} onChanged={seats.setClosed} />
      <Section title={t.asking} people={asks}>
        {user => (
          <>
            <Button kind="text" compact onClick={() => seats.declineAsk(user)}>
              {t.decline}
            </Button>
            <Button compact onClick={() => seats.acceptAsk(user)}>
              {t.accept}
            </Button>
          </>
        )}
      </Section>
      <Section title={t.onAir} people={guests}>
        {user => (
          <Button kind="text" compact onClick={() => seats.takeOff(user)}>
            {t.takeOff}
          </Button>
        )}
      </Section>
      <Section title={t.invited} people={invites}>
        {user => (
          <Button kind="text" compact onClick={() => seats.cancelInvitation(user)}>
            {t.withdraw}
          </Button>
        )}
      </Section>
      {isEmpty && <EmptyHint text={t.nobody} />}
    </>
  )
}

/**
 * Rows are keyed by user id, so a person keeps their row when somebody above them leaves the list.
 * An id must therefore occur once within a section.
 */
const idOf = ({ id }: UserSummary) => id

interface SectionProps {
  title: string
  people: readonly UserSummary[]
  /** The buttons of each person. */
  children: (user: UserSummary) => ReactNode
}

function Section({ title, people, children }: SectionProps) {
  // Without people the title goes too, so no heading stands over an empty list.
  if (people.length === 0) return null
  return (
    <>
      <SectionTitle text={title} />
      <Rows
        items={people}
        keyOf={idOf}
        row={user => (
          <UserTile user={user} trailing={<div className={styles.answers}>{children(user)}</div>} />
        )}
      />
    </>
  )
}
