import type { AppLocalizations } from '@/core/l10n/localizations'
import { plural, texts } from '@/core/l10n/texts'
import type { PushHandler } from '@/core/push/push_handler'
import { type ActivityPush, readActivityPush } from '../domain/activity_push'
import { notificationKinds } from '../domain/notification'
import { activityLocation } from './activity_location'
import { activityTexts, systemNoticeTexts } from './activity_texts'

const pushTexts = texts({
  en: {
    tavo: 'tavo system',
    others: (n: number) => `and ${plural(n, { one: `${n} other`, other: `${n} others` })}`,
    activated: 'Tavo+ activated',
    gift: 'You received a Tavo+ gift',
    giftFrom: (name: string) => `A Tavo+ gift from ${name}`,
  },
  ru: {
    tavo: 'Система tavo',
    others: n => `и ещё ${n}`,
    activated: 'Tavo+ активирована',
    gift: 'Вам подарили Tavo+',
    giftFrom: name => `Tavo+ в подарок от ${name}`,
  },
})

export function activityPushTitle(l10n: AppLocalizations, push: ActivityPush): string {
  const t = l10n.of(pushTexts)
  if (push.subscription) return 'Tavo+'
  if (push.noticeKind) return t.tavo
  const names = push.actorNames.join(', ')
  return push.othersCount > 0 ? `${names} ${t.others(push.othersCount)}` : names
}

export function activityPushBody(l10n: AppLocalizations, push: ActivityPush): string {
  const t = l10n.of(pushTexts)
  const [giver] = push.actorNames
  if (push.subscription && !push.subscription.isGift) return t.activated
  if (push.subscription) return giver === undefined ? t.gift : t.giftFrom(giver)
  return push.noticeKind ? l10n.of(systemNoticeTexts)[push.noticeKind] : l10n.of(activityTexts)[push.kind]
}

const activityHandler = (kind: 'activity' | 'subscription'): PushHandler => ({
  kind,
  async showInBackground(json, { notifications, l10n }) {
    const push = readActivityPush(json)
    const { actorId, postId, storyId } = push
    await notifications.showNote({
      about: push.notificationId,
      title: activityPushTitle(l10n, push),
      body: activityPushBody(l10n, push),
      payload: {
        kind,
        recipientId: json.text('recipientId'),
        type: json.text('type'),
        ...(actorId !== undefined && { actorId }),
        ...(postId !== undefined && { postId }),
        ...(storyId !== undefined && { storyId }),
      },
    })
  },
  locationFor: payload =>
    activityLocation({
      kind: payload.enum('type', notificationKinds),
      actorId: payload.optional.text('actorId'),
      postId: payload.optional.text('postId'),
      storyId: payload.optional.text('storyId'),
    }),
})

export const activityPushes = activityHandler('activity')
export const subscriptionPushes = activityHandler('subscription')
