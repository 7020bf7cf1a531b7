import { texts } from '@/core/l10n/texts'
import type { NotificationKind } from '../domain/notification'
import type { SystemNoticeKind } from '../domain/system_notice'

/** What somebody did. */
export const activityTexts = texts<Record<NotificationKind, string>>({
  en: {
    message: 'New message',
    postLike: 'Liked your post',
    commentLike: 'liked your comment',
    system: 'tavo system',
    subscription: 'Tavo+ activated',
    postComment: 'Commented on your post',
    commentReply: 'Replied to your comment',
    postTag: 'Tagged you in a photo',
    storyTag: 'Tagged you in a story',
    follow: 'Started following you',
    followRequest: 'Requested to follow you',
    followAccepted: 'Accepted your follow request',
  },
  ru: {
    message: 'Новое сообщение',
    postLike: 'Лайк вашей публикации',
    commentLike: 'отметка «Нравится» к вашему комментарию',
    system: 'Система tavo',
    subscription: 'Tavo+ активирована',
    postComment: 'Комментарий к публикации',
    commentReply: 'Ответ на ваш комментарий',
    postTag: 'Отметка на фото',
    storyTag: 'Отметка в сторис',
    follow: 'Новый подписчик',
    followRequest: 'Запрос на подписку',
    followAccepted: 'Запрос на подписку принят',
  },
})

/** What the moderators decided. */
export const systemNoticeTexts = texts<Record<SystemNoticeKind, string>>({
  en: {
    contentHidden: 'Your content was hidden by moderation',
    contentRestored: 'Your content was restored',
    liveWarning: 'Stream warning',
    liveMute: 'You were muted in a stream chat',
    liveUnmute: 'You can chat in the stream again',
    liveBan: 'Your access to streams was restricted',
    liveUnban: 'Your stream access restriction was lifted',
    liveModeratorGranted: 'You are now a stream chat moderator',
    liveModeratorRevoked: 'Your stream chat moderator role was removed',
    liveStopped: 'Your stream was stopped by moderation',
    sanctionWarning: 'You received a warning',
    sanctionMute: 'Your ability to communicate was restricted',
    sanctionStreamBan: 'You were restricted from hosting streams',
    sanctionBan: 'Your account was suspended',
    sanctionRevoked: 'A sanction was revoked',
    verifiedGranted: 'Your account is now verified',
    verifiedRevoked: 'Your account verification was removed',
  },
  ru: {
    contentHidden: 'Ваш контент скрыт модерацией',
    contentRestored: 'Ваш контент восстановлен',
    liveWarning: 'Предупреждение на стриме',
    liveMute: 'Вам ограничили доступ к чату стрима',
    liveUnmute: 'Вам вернули доступ к чату стрима',
    liveBan: 'Вам ограничили доступ к стримам',
    liveUnban: 'Ограничение доступа к стримам снято',
    liveModeratorGranted: 'Вас назначили модератором чата стрима',
    liveModeratorRevoked: 'Ваши права модератора чата стрима сняты',
    liveStopped: 'Ваш стрим остановлен модерацией',
    sanctionWarning: 'Вам вынесли предупреждение',
    sanctionMute: 'Вам ограничили общение',
    sanctionStreamBan: 'Вам запретили вести стримы',
    sanctionBan: 'Ваш аккаунт заблокирован',
    sanctionRevoked: 'Санкция отменена',
    verifiedGranted: 'Ваш аккаунт верифицирован',
    verifiedRevoked: 'Верификация аккаунта снята',
  },
})
