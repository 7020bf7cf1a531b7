/*
 * Shows above a form what was shared there and has not gone out. Something refused is shown alone,
 * with the reason; otherwise each waiting parcel gets an entry. The entries ask before they
 * discard, and the composer does the actual work.
 */
import { Button } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isReopened } from '@/core/outbox/outbox'
import type { Parcel } from '@/core/outbox/parcel'
import { type Publishing, unpackAll } from '../data/publishing'
import { LocalMediaImage } from './local_media_image'
import type { MediaComposer } from './media_composer'
import styles from './waiting_media.module.css'

const waitingTexts = texts({
  en: {
    notSent: 'Not sent yet. We will send it as soon as we can.',
    reopened: 'Not shared yet.',
    change: 'Change',
    takeBack: 'Discard',
    question: {
      title: 'Discard it?',
      message: "It won't be shared, and its photos, videos and text will be lost.",
      confirm: 'Discard',
    },
  },
  ru: {
    notSent: 'Пока не отправлено. Отправим, как только получится.',
    reopened: 'Пока не опубликовано.',
    change: 'Изменить',
    takeBack: 'Не публиковать',
    question: {
      title: 'Не публиковать?',
      message: 'Этого никто не увидит, а фото, видео и текст пропадут.',
      confirm: 'Не публиковать',
    },
  },
})

interface WaitingMediaProps {
  state: MediaComposer['state']
  /**
   * Two of these act on a single waiting parcel, while clear is for what was refused.
   */
  composer: Pick<MediaComposer, 'change' | 'clear' | 'takeBack'>
  /** The form is empty. */
  isEmpty: boolean
}

/** Above a form, what was shared there and is not sent: whoever doesn't find it would share it again. */
export function WaitingMedia({ state, composer, isEmpty }: WaitingMediaProps) {
  const t = useTexts(waitingTexts)
  const l10n = useLocalizations()
  const { waiting, refused, isPublishing } = state
  // This comes before the waiting parcels and hides them. The entry gets neither a parcel nor a
  // way to change it, so it has only the reason and the discard button.
  if (refused) {
    const { failure } = refused
    const why = isReopened(failure) ? t.reopened : userFacingMessage(l10n, failure)
    return <Unsent text={why} takeBack={() => composer.clear()} />
  }
  // With something already in the form and nothing being published, the waiting parcels stay
  // hidden. During publishing they are shown whatever the form holds, but without picture and
  // caption.
  if (!isPublishing && !isEmpty) return null
  return waiting.map(parcel => (
    <Unsent
      key={parcel.id}
      text={t.notSent}
      {...(!isPublishing && { parcel })}
      // What a full phone has forgotten would be missing in the form.
      {...(unpackAll(parcel).length === parcel.content.media.length && {
        // Offered only when all files can still be unpacked: if a parcel lists three media and two
        // are found, the lengths differ and only discarding is left.
        change: () => composer.change(parcel),
      })}
      takeBack={() => composer.takeBack(parcel.id)}
    />
  ))
}

interface UnsentProps {
  text: string
  /** What was shared, for its picture and caption. Absent when the form shows them. */
  parcel?: Parcel<Publishing>
  /**
   * When absent, the entry has no button for changing.
   */
  change?: () => Promise<void>
  takeBack: () => Promise<void>
}

function Unsent({ text, parcel, change, takeBack }: UnsentProps) {
  const t = useTexts(waitingTexts)
  const { showConfirmDialog } = useDialogs()
  // Only the first file stands for the parcel. Without a parcel, or when nothing in it can be
  // unpacked, this is undefined and the picture is left out.
  const [first] = parcel ? unpackAll(parcel) : []
  return (
    <section className={styles.waiting}>
      {first && (
        <div className={styles.picture}>
          <LocalMediaImage file={first.thumbnail ?? first.file} alt="" />
        </div>
      )}
      <div className={styles.words}>
        {parcel?.content.words.caption && <b>{parcel.content.words.caption}</b>}
        <p>{text}</p>
      </div>
      <div className={styles.actions}>
        {change && (
          <Button kind="text" compact onClick={change}>
            {t.change}
          </Button>
        )}
        <Button
          kind="text"
          compact
          onClick={async () => {
            // Discarding loses the photos, videos and text, so it waits for a yes; any other
            // answer leaves everything as it was.
            if (await showConfirmDialog(t.question)) await takeBack()
          }}
        >
          {t.takeBack}
        </Button>
      </div>
    </section>
  )
}
