/*
 * Shows those who keep order in a stream its moderators, its restricted members and a paged list
 * of its viewers. `ViewersSheet` watches the providers, closes itself when the member loses that
 * right, and hands lists, paging and refresh to `ViewersView`. The view puts moderators and
 * restrictions into the header of the paged list and the viewers into its rows. All three kinds of
 * row end in `Person`, where a tap on the row opens the profile and the button at its end offers
 * what can be done with that member.
 */
import { EllipsisVertical } from 'lucide-react'
import { type ComponentProps, useEffect } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { EmptyHint } from '@/app/widgets/states/states'
import { countedTexts } from '@/core/l10n/counted_texts'
import { dot } from '@/core/l10n/dot'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatHourMinute } from '@/core/l10n/time_formats'
import { serviceClockProvider } from '@/core/network/service_clock'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { liveRoomProvider } from '../../presentation/live_room'
import type { LiveRestriction, LiveViewer } from '../domain/restriction'
import {
  isOrderKeptProvider,
  liveModeratorsProvider,
  liveRestrictionsProvider,
  liveViewersProvider,
} from './live_order'
import { useOrderNow } from './use_order_now'
import { usePersonActions } from './use_person_actions'

const viewersTexts = texts({
  en: {
    viewers: 'Viewers',
    moderators: 'Chat moderators',
    moderator: 'Moderator',
    restricted: 'Muted and removed',
    nobody: 'Nobody is watching yet',
    removed: 'Removed from this stream',
    shutOut: 'Banned from all streams',
    muted: "Can't write to the end",
    mutedUntil: (time: string) => `Can't write until ${time}`,
    more: 'More',
  },
  ru: {
    viewers: 'Зрители',
    moderators: 'Модераторы чата',
    moderator: 'Модератор',
    restricted: 'Ограничения',
    nobody: 'Пока никто не смотрит',
    removed: 'Удалён с этого эфира',
    shutOut: 'Закрыты все эфиры',
    muted: 'Не может писать до конца эфира',
    mutedUntil: time => `Не может писать до ${time}`,
    more: 'Ещё',
  },
})

interface ViewersSheetProps {
  streamId: string
  /** Closes the sheet, and opens the profile of this member. */
  open: (user: UserSummary) => void
}

/** For those who keep order: who is there, and who may not write or watch. */
export function ViewersSheet(props: ViewersSheetProps) {
  const t = useTexts(viewersTexts)
  const { streamId } = props
  const { nav, page } = usePage()
  const isKept = useWatch(isOrderKeptProvider(streamId))
  // A host may look before their own stream is read.
  const isKnown = useWatch(liveRoomProvider(streamId), ({ value }) => value !== undefined)
  // Whoever keeps order no more may not see them any longer.
  useEffect(() => {
    // A false `isKept` counts only once the room has a value. Without `isKnown`, the sheet could
    // close while the room is still loading.
    if (isKnown && !isKept) nav.close(page)
  }, [isKnown, isKept, nav, page])
  // These operations also drive the paging of the list. The other two are here for the refresh,
  // which reloads all three together and fails as soon as one of them does.
  const viewers = useOperations(liveViewersProvider(streamId))
  const moderation = useOperations(liveModeratorsProvider(streamId))
  const restriction = useOperations(liveRestrictionsProvider(streamId))
  return (
    <>
      <AppSheetHeader title={t.viewers} />
      <ViewersView
        {...props}
        {...useOrderNow(streamId)}
        state={useWatch(liveViewersProvider(streamId))}
        controller={viewers}
        onRefresh={() => Promise.all([viewers, moderation, restriction].map(each => each.refresh()))}
      />
    </>
  )
}

/**
 * The list's own props are taken from `PagedView`, so their types follow it when it changes.
 */
interface ViewersViewProps
  extends ViewersSheetProps,
    Pick<ComponentProps<typeof PagedView<LiveViewer>>, 'state' | 'controller' | 'onRefresh'> {
  moderators?: readonly UserSummary[] | undefined
  restrictions?: readonly LiveRestriction[] | undefined
}

/**
 * Does no loading itself: what is not named here is passed on to `PagedView`. Left out, moderators
 * and restrictions count as empty and their titles disappear; with both empty, the title above the
 * viewers goes as well. A member who is both muted and banned gets two rows, which is why the key
 * joins the kind with the id.
 */
export function ViewersView({
  streamId,
  open,
  moderators = [],
  restrictions = [],
  ...list
}: ViewersViewProps) {
  const t = useTexts(viewersTexts)
  const counted = useTexts(countedTexts)
  // What each `Person` needs besides the member, shared by the rows and the header.
  const person = { streamId, open }
  const row = ({ user, messages, reactions }: LiveViewer) => {
    // Each part is a text or false, and the filter drops the false ones. A moderator with 3
    // messages and no reactions gets the moderator label and the message count, joined by the dot.
    // The comparisons with 0 matter: a bare `messages &&` would let the number 0 through the
    // filter.
    const about = [
      moderators.some(({ id }) => id === user.id) && t.moderator,
      messages > 0 && counted.messages(messages),
      reactions > 0 && counted.reactions(reactions),
    ].filter(each => each !== false)
    // Without any part, `about` is left out altogether, so the tile gets no subtitle instead of an
    // empty one.
    return <Person {...person} user={user} {...(about.length > 0 && { about: about.join(dot) })} />
  }
  return (
    <PagedView
      {...list}
      row={row}
      empty={<EmptyHint text={t.nobody} />}
      header={
        <>
          {moderators.length > 0 && <SectionTitle text={t.moderators} />}
          {moderators.map(user => (
            <Person key={user.id} {...person} user={user} about={t.moderator} />
          ))}
          {restrictions.length > 0 && <SectionTitle text={t.restricted} />}
          {restrictions.map(each => (
            <Restricted key={each.kind + each.user.id} {...person} {...each} />
          ))}
          {moderators.length + restrictions.length > 0 && <SectionTitle text={t.viewers} />}
        </>
      }
    />
  )
}

/**
 * Puts one restriction into words. A mute is described by its end, anything else by its scope:
 * 'stream' means this stream, another scope means all of them.
 */
function Restricted({ kind, scope, until, ...person }: LiveRestriction & ViewersSheetProps) {
  const t = useTexts(viewersTexts)
  const clock = useWatch(serviceClockProvider)
  // A mute without `until` lasts to the end of the stream. Otherwise the time passes through the
  // service clock before it is formatted as hour and minute.
  const muted = until ? t.mutedUntil(formatHourMinute(clock.here(until))) : t.muted
  // Worked out for mutes as well, but used for the other kinds only.
  const banned = scope === 'stream' ? t.removed : t.shutOut
  return <Person {...person} about={kind === 'mute' ? muted : banned} />
}

interface PersonProps extends ViewersSheetProps {
  user: UserSummary
  about?: string
}

/**
 * The row leaves `subtitle` out when `about` is undefined, so a member about whom there is nothing
 * to say shows just as a tile.
 */
function Person({ streamId, open, user, about }: PersonProps) {
  const t = useTexts(viewersTexts)
  const act = usePersonActions(streamId)
  return (
    <UserTile
      user={user}
      {...(about !== undefined && { subtitle: about })}
      onClick={() => open(user)}
      trailing={<IconButton icon={EllipsisVertical} label={t.more} onClick={() => act(user)} />}
    />
  )
}
