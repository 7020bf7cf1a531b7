/*
 * Turns one inbox entry into a row of one of three shapes: a subscription, a decision by the
 * system, or something that people did. All three end in the same Tile frame, which marks what is
 * new. Rows about people and subscriptions navigate to the place that activityLocation gives,
 * while a system row opens a dialog whose text is put together from the notice. NoticeTile, the
 * shape without an avatar, is exported for rows that are no inbox entries.
 */
import { type LucideIcon, MessageCircle, ShieldCheck, Sparkles } from 'lucide-react'
import { Fragment, type ReactNode } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { NetworkImage } from '@/app/widgets/image/network_image'
import { countedTexts } from '@/core/l10n/counted_texts'
import { dot } from '@/core/l10n/dot'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { plural, texts } from '@/core/l10n/texts'
import { sanctionReasonText } from '@/core/moderation/sanction_reason'
import { reportTargetLabel } from '@/features/moderation/domain/report_target'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { usePage } from '@/platform/navigation/use_page'
import type { AppNotification, SubscriptionNotice } from '../domain/notification'
import type { SystemNotice } from '../domain/system_notice'
import { activityLocation } from './activity_location'
import { activityTexts, systemNoticeTexts } from './activity_texts'
import styles from './notification_tile.module.css'

const tileTexts = texts({
  en: {
    isNew: 'New',
    // The number counts only those who are not named: two names with a count of 1 read as the two
    // names “and 1 other”.
    others: (n: number) => plural(n, { one: `and ${n} other`, other: `and ${n} others` }),
    giftFrom: (name: string) => `A Tavo+ gift from ${name}`,
    gift: 'You received a Tavo+ gift',
    activeUntil: (time: string) => `Active until ${time}`,
    reason: (reason: string) => `Reason: ${reason}`,
    mutedInStream: "You can't write in the chat to the end of the stream",
    noEnd: 'With no end date',
    until: (time: string) => `Until ${time}`,
    gotIt: 'Got it',
  },
  ru: {
    isNew: 'Новое',
    others: n => `и ещё ${n}`,
    giftFrom: name => `Tavo+ в подарок от ${name}`,
    gift: 'Вам подарили Tavo+',
    activeUntil: time => `Действует до ${time}`,
    reason: reason => `Причина: ${reason}`,
    mutedInStream: 'Вы не можете писать в чат до конца эфира',
    noEnd: 'Бессрочно',
    until: time => `До ${time}`,
    gotIt: 'Понятно',
  },
})

/** One entry of the inbox. It leads to the thing itself. */
export function NotificationTile({ entry }: { entry: AppNotification }) {
  // The order matters. Subscriptions and notices may have no actors, so they must be taken out
  // before ActivityTile, which needs at least one.
  if (entry.subscription) return <SubscriptionTile entry={entry} subscription={entry.subscription} />
  if (entry.notice) return <SystemTile entry={entry} notice={entry.notice} />
  return <ActivityTile entry={entry} />
}

function ActivityTile({ entry }: { entry: AppNotification }) {
  const { kind, actors, othersCount, createdAt, thumbnailUrl, postId, conversationId, storyId } = entry
  // The cast tells the compiler that there is a first actor and checks nothing at run time, so
  // entries that reach this tile must have one. The face and the target of the row both use this
  // first actor.
  const [actor] = actors as [AppNotification['actors'][number]]
  const l10n = useLocalizations()
  const t = useTexts(tileTexts)
  const openProfile = useOpenProfile()
  const { nav } = usePage()
  // The first actor stands for the whole group in the location, even when several are named.
  const open = () =>
    void nav.push(activityLocation({ kind, actorId: actor.id, postId, conversationId, storyId }))
  // The row has separate targets: the face and the names lead to people, the line with the kind
  // and the age leads to the event itself.
  return (
    <Tile isNew={!entry.isRead}>
      {/* The name beside it leads there, too. */}
      <button
        type="button"
        className={styles.face}
        tabIndex={-1}
        aria-hidden
        onClick={() => openProfile(actor)}
      >
        <UserAvatar user={actor} size={44} />
      </button>
      <div className={styles.text}>
        <p className={styles.names} data-more={othersCount > 0 || undefined}>
          <span>
            {actors.map((user, i) => (
              <Fragment key={user.id}>
                {i > 0 && ', '}
                <UserNameSpan user={user} text={user.username} isLink />
              </Fragment>
            ))}
          </span>{' '}
          {othersCount > 0 && <span>{t.others(othersCount)}</span>}
        </p>
        <button type="button" className={`${styles.open} ${styles.more}`} onClick={open}>
          {l10n.of(activityTexts)[kind]}
          {dot}
          {l10n.formatShortAge(createdAt)}
        </button>
      </div>
      {thumbnailUrl !== undefined && (
        <div className={styles.thumbnail}>
          <NetworkImage picture={{ url: thumbnailUrl }} alt="" />
        </div>
      )}
      {kind === 'message' && <MessageCircle className={styles.aside} aria-hidden="true" />}
    </Tile>
  )
}

function Tile({ isNew, children }: { isNew: boolean; children: ReactNode }) {
  const t = useTexts(tileTexts)
  // React writes a false data attribute as the text "false", which a selector for the bare
  // attribute would still match. With undefined the attribute is left out. The mark itself is an
  // empty span, so its label is what a screen reader gets.
  return (
    <div className={styles.tile} data-new={isNew || undefined}>
      {isNew && <span className={styles.new} role="img" aria-label={t.isNew} />}
      {children}
    </div>
  )
}

interface NoticeTileProps {
  isNew: boolean
  icon: LucideIcon
  title: string
  /**
   * Shown below the title and outside the button.
   */
  more: ReactNode
  trailing?: ReactNode
  /**
   * The result is ignored, so a handler may return a promise or nothing.
   */
  onClick: () => unknown
}

/** An entry with nobody's face. */
export function NoticeTile({ isNew, icon: Icon, title, more, trailing, onClick }: NoticeTileProps) {
  return (
    <Tile isNew={isNew}>
      <span className={styles.mark}>
        <Icon aria-hidden="true" />
      </span>
      <div className={styles.text}>
        <button type="button" className={styles.open} onClick={onClick}>
          {title}
        </button>
        <p className={styles.more}>{more}</p>
      </div>
      {trailing}
    </Tile>
  )
}

function SubscriptionTile({
  entry,
  subscription,
}: {
  /**
   * The subscription comes beside the entry, though the entry holds it too: here it is known to be
   * present, which the type of the entry alone does not say.
   */
  entry: AppNotification
  subscription: SubscriptionNotice
}) {
  const { months, expiresAt, isGift } = subscription
  const l10n = useLocalizations()
  const t = useTexts(tileTexts)
  const { nav } = usePage()
  // Undefined when the list of actors is empty.
  const [giver] = entry.actors
  // A gift with a known giver names them, a gift without one gets the general gift text. Without
  // isGift the common subscription title is used, even if there is an actor.
  const title = isGift
    ? giver
      ? t.giftFrom(giver.displayName)
      : t.gift
    : l10n.of(activityTexts).subscription
  // The length and the end date are one string with a line break between them, so the style of the
  // line decides whether they stand on two lines.
  return (
    <NoticeTile
      isNew={!entry.isRead}
      icon={Sparkles}
      title={title}
      more={`${l10n.of(countedTexts).months(months)}\n${t.activeUntil(l10n.formatDateTime(expiresAt))}`}
      onClick={() => void nav.push(activityLocation({ kind: 'subscription' }))}
    />
  )
}

function SystemTile({ entry, notice }: { entry: AppNotification; notice: SystemNotice }) {
  const l10n = useLocalizations()
  const t = useTexts(tileTexts)
  const { showMessageDialog } = useDialogs()
  // The same title heads the row and its dialog. The row adds only the age, the dialog everything
  // else.
  const title = l10n.of(systemNoticeTexts)[notice.kind]
  return (
    <NoticeTile
      isNew={!entry.isRead}
      icon={ShieldCheck}
      title={title}
      more={l10n.formatShortAge(entry.createdAt)}
      onClick={() => showMessageDialog(title, detailsOf(l10n, entry.createdAt, notice), t.gotIt)}
    />
  )
}

/** All that is known about a decision, a paragraph each. */
function detailsOf(l10n: AppLocalizations, createdAt: Date, notice: SystemNotice): string {
  // This runs inside a click handler, where hooks can't be called, so the texts come from the
  // localizations that the caller passes in.
  const t = l10n.of(tileTexts)
  const { target, note, reason } = notice
  // The order here is the order in the dialog. Missing parts are falsy and are filtered out before
  // the joining, so they leave no blank paragraphs: a sanctionBan with nothing but its kind gives
  // two paragraphs, the date and “With no end date”.
  const paragraphs = [
    l10n.formatDateTime(createdAt),
    target && reportTargetLabel(l10n, target),
    note,
    reason && t.reason(sanctionReasonText(l10n, reason)),
    durationOf(l10n, notice),
  ]
  return paragraphs.filter(Boolean).join('\n\n')
}

function durationOf(l10n: AppLocalizations, { kind, until }: SystemNotice): string | undefined {
  const t = l10n.of(tileTexts)
  // Only these kinds last for a time. For any other kind the result is undefined and the paragraph
  // is dropped, even if the notice has an end, so a new kind with a duration must be added to this
  // list.
  if (!['liveMute', 'sanctionMute', 'sanctionStreamBan', 'sanctionBan'].includes(kind)) return undefined
  if (until) return t.until(l10n.formatDateTime(until))
  // Reached only without an end date: a liveMute then lasts to the end of the stream, the other
  // three have no end.
  return kind === 'liveMute' ? t.mutedInStream : t.noEnd
}
