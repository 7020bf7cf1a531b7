/*
 * Shows the foreground banner and the row about push permission in sample states, each inside a
 * phone frame. The banners start from raw push fields and pass through readForegroundNotice, so a
 * sample that breaks the push format fails here instead of showing something that no push could
 * produce. The callbacks do nothing.
 */
import { Json, type JsonObject } from '@/core/json'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { ForegroundNotificationBannerView } from './foreground_notification_banner'
import { readForegroundNotice } from './foreground_notifications'
import { PushPermissionRowView } from './push_permission_row'

const { long, ilya, mira } = people
/**
 * Fields that each banner sample shares. The push is spread after them, so a sample could replace
 * any of them.
 */
const alert = { recipientId: 'me', alertId: 'alert', alertExpiresAt: '2030-01-01T00:00:00Z' }

/** As the push tells it. */
const banner = (push: JsonObject) => (
  <Phone height={190}>
    <ForegroundNotificationBannerView
      notice={readForegroundNotice(Json.of({ ...alert, ...push }))}
      open={() => {}}
      close={() => {}}
    />
  </Phone>
)

/**
 * Varies only the sender's name and the text, the two parts whose length strains the layout.
 */
const message = (senderName: string, text: string) =>
  banner({
    kind: 'message',
    conversationId: 'chat',
    messageId: 'message',
    messageKind: 'TEXT',
    messageUpdatedAt: '2026-05-01T12:00:00Z',
    text,
    senderId: 'sender',
    senderName,
  })

/**
 * Takes the three permission states for which the gallery shows the row.
 */
const row = (permission: 'unasked' | 'denied' | 'install') => (
  <Phone height={240}>
    <PushPermissionRowView permission={permission} ask={async () => {}} />
  </Phone>
)

/**
 * Each key labels its sample. The push values stay texts, as in a real push: the count is '12' and
 * the names are a JSON string. With three names, the activity sample is at the upper limit, and
 * its title ends in "and 12 others" in English.
 */
export default {
  'a message': message(ilya.displayName, 'Купи хлеб, если не поздно'),
  'a long message of a long name': message(
    long.displayName,
    'А если выйти в шесть? Как раз успеем на мост к рассвету. Народу не будет, свет будет мягкий, а кофе можно взять с собой в термосе. Что скажешь? И ещё захвати, пожалуйста, тёплый шарф: утром у воды всегда холоднее, чем кажется из окна.',
  ),
  'what others do': banner({
    kind: 'activity',
    type: 'POST_LIKE',
    notificationId: 'entry',
    actorId: 'actor',
    actorNames: JSON.stringify([long.displayName, mira.displayName, ilya.displayName]),
    othersCount: '12',
  }),
  'a stream': banner({
    kind: 'live',
    streamId: 'stream',
    title: 'Sketching the harbour',
    hostId: 'host',
    hostName: mira.displayName,
  }),
  'the phone was not asked yet': row('unasked'),
  'the phone shows none': row('denied'),
  'an iPhone without the app': row('install'),
} satisfies Gallery
