import type { Gallery } from '@/gallery/gallery'
import { FeedbackBarView } from './feedback_bar'

const message = (text: string) => (
  <div style={{ position: 'relative', height: 220 }}>
    <FeedbackBarView message={{ id: 1, text, isShown: true }} hide={() => {}} />
  </div>
)

export default {
  short: message('You have the latest version'),
  long: message(
    'Не удалось сохранить изменения. Проверьте свободное место на устройстве и повторите попытку',
  ),
} satisfies Gallery
