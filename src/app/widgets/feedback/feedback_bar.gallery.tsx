/*
 * Shows the feedback bar with fixed messages, without the controller: no time runs out, and
 * neither hiding nor the button's action does anything.
 */
import type { Gallery } from '@/gallery/gallery'
import { FeedbackBarView } from './feedback_bar'

const message = (text: string, label?: string) => {
  // Without a label this is false, which spreads to nothing: the message then has no `action` at
  // all.
  const action = label !== undefined && { action: { label, run: () => {} } }
  return <FeedbackBarView message={{ id: 1, text, isShown: true, ...action }} hide={() => {}} />
}

export default {
  short: message('You have the latest version'),
  long: message(
    'Не удалось сохранить изменения. Проверьте свободное место на устройстве и повторите попытку',
  ),
  'with something to do': message('The service has refused your post', 'Open'),
  'with something long to do': message('Не удалось опубликовать историю', 'Посмотреть ещё раз'),
} satisfies Gallery
