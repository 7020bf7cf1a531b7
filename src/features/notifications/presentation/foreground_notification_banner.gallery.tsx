import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { ForegroundNotice } from '../domain/foreground_notice'
import { ForegroundNotificationBannerView } from './foreground_notification_banner'
import { PushPermissionRowView } from './push_permission_row'

const { long, ilya, mira } = people
const alert = { alertId: 'alert', expiresAt: new Date(Date.now() + 60_000) }

const banner = (notice: ForegroundNotice) => (
  <Phone height={190}>
    <ForegroundNotificationBannerView notice={notice} open={() => {}} dismiss={() => {}} />
  </Phone>
)

const message = (senderName: string, text: string) =>
  banner({
    ...alert,
    kind: 'message',
    updatedAt: '',
    push: {
      conversationId: 'chat',
      messageId: 'message',
      messageKind: 'text',
      text,
      senderId: 'sender',
      senderName,
    },
  })

const row = (permission: 'unasked' | 'denied' | 'install') => (
  <Phone height={110}>
    <PushPermissionRowView permission={permission} ask={async () => {}} />
  </Phone>
)

export default {
  'a message': message(ilya.displayName, 'Купи хлеб, если не поздно'),
  'a long message of a long name': message(
    long.displayName,
    'Я тут подумал(а): если выйти в шесть, то к рассвету как раз успеем на мост. Народу не будет, свет будет мягкий, а кофе можно взять с собой в термосе. Что скажешь? И ещё захвати, пожалуйста, тёплый шарф: утром у воды всегда холоднее, чем кажется из окна.',
  ),
  'what others do': banner({
    ...alert,
    kind: 'activity',
    push: {
      notificationId: 'entry',
      kind: 'postLike',
      actorNames: [long.displayName, mira.displayName, ilya.displayName],
      othersCount: 12,
    },
  }),
  'a stream': banner({
    ...alert,
    kind: 'live',
    push: {
      streamId: 'stream',
      title: 'Sketching the harbour',
      hostName: mira.displayName,
      isForEverybody: false,
    },
  }),
  'the phone was not asked yet': row('unasked'),
  'the phone shows none': row('denied'),
  'an iPhone without the app': row('install'),
} satisfies Gallery
