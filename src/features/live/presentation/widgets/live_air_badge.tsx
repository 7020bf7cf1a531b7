/*
 * Shows a dot as a button whose tap opens a dialog explaining what being on air means. Two props,
 * whose badge it is and in which role, pick one of four texts in the member's language. The button
 * itself carries only a general label, the same for all four.
 */
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './live_widgets.module.css'

/**
 * Both props serve only to choose the text; the look of the dot does not depend on them.
 */
interface LiveAirBadgeProps {
  as: 'host' | 'guest'
  /** The badge marks the member themself. */
  isMe: boolean
}

/** The red dot of those who can be seen and heard. A tap tells what it means. */
export function LiveAirBadge({ as, isMe }: LiveAirBadgeProps) {
  // The texts are declared further down as a constant. That works because they are read when the
  // component renders, after the whole module has been evaluated, and not while it loads.
  const t = useTexts(airTexts)
  const { showMessageDialog } = useDialogs()
  // The first key is the person, the second the role: a guest looking at their own badge gets the
  // texts under me and guest, and a viewer looking at the host gets those under other and host.
  const { title, text } = t[isMe ? 'me' : 'other'][as]
  return (
    <button
      type="button"
      data-touch-target
      className={styles.air}
      title={t.details}
      aria-label={t.details}
      onClick={event => {
        // Keeps the tap from the click handlers of the elements around the badge, which would
        // otherwise act on it as well as the dialog opening.
        event.stopPropagation()
        void showMessageDialog(title, text, t.understood)
      }}
    />
  )
}

/**
 * Both languages need the full grid of me and other by host and guest, because the badge takes
 * title and text from it without a fallback. The blank line inside a text parts what the dot means
 * from what the member can do. In Russian, a no-break space before the dash keeps it from starting
 * a line.
 */
const airTexts = texts({
  en: {
    details: 'On air — details',
    understood: 'Got it',
    me: {
      host: {
        title: 'You are hosting this stream',
        text: 'The red dot means you are hosting a live stream. Your camera shares video with viewers while it is on, and your microphone shares audio while it is on.\n\nYou can mute your microphone using the stream controls. To end the broadcast for everyone, use the end-stream button.',
      },
      guest: {
        title: 'You are on air',
        text: 'The red dot means you are taking part in the stream as a guest. Your camera shares video with this stream’s viewers while it is on, and your microphone shares audio while it is on.\n\nUse the stream controls to turn your camera and microphone on or off separately. Choose “Leave the air” to go back to watching.',
      },
    },
    other: {
      host: {
        title: 'Host on air',
        text: 'The red dot identifies the host of a live stream. Their video and audio are shared with this stream’s viewers while their camera and microphone are on.\n\nTapping the dot does not turn on your camera or microphone.',
      },
      guest: {
        title: 'Guest on air',
        text: 'The red dot identifies a guest taking part in the live stream alongside the host. Their video and audio are shared with this stream’s viewers while their camera and microphone are on.\n\nTapping the dot does not turn on your camera or microphone.',
      },
    },
  },
  ru: {
    details: 'В эфире\u00a0— подробнее',
    understood: 'Понятно',
    me: {
      host: {
        title: 'Вы ведущий эфира',
        text: 'Красная точка означает, что вы ведёте прямую трансляцию. Включённая камера передаёт ваше видео зрителям, а включённый микрофон\u00a0— звук.\n\nМикрофон можно выключить кнопкой в эфире. Чтобы закончить трансляцию для всех, нажмите кнопку завершения эфира.',
      },
      guest: {
        title: 'Вы в эфире',
        text: 'Красная точка означает, что вы участвуете в трансляции как гость. Включённая камера передаёт ваше видео зрителям этого эфира, а включённый микрофон\u00a0— звук.\n\nКамеру и микрофон можно включать и выключать отдельно кнопками в эфире. Чтобы покинуть эфир и остаться зрителем, выберите «Покинуть эфир».',
      },
    },
    other: {
      host: {
        title: 'Ведущий в эфире',
        text: 'Красная точка отмечает ведущего прямой трансляции. Его видео и звук доступны зрителям этого эфира, когда камера и микрофон включены.\n\nНажатие на точку не включает вашу камеру или микрофон.',
      },
      guest: {
        title: 'Гость в эфире',
        text: 'Красная точка отмечает гостя, который участвует в прямой трансляции вместе с ведущим. Его видео и звук доступны зрителям этого эфира, когда камера и микрофон включены.\n\nНажатие на точку не включает вашу камеру или микрофон.',
      },
    },
  },
})
