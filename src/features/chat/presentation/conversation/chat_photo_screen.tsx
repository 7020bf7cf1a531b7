/*
 * Shows the photo of one message on a screen of its own, with zooming and a button that saves it.
 * The screen watches the message and passes its loading state to a view, which picks between
 * photo, notice, spinner and error. Both the photo and the save button are keyed by the photo's
 * id, so a different photo starts with fresh zoom and saving state.
 */
import { Download } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { ErrorRetry, MessageView } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { Zoom } from '@/app/widgets/zoom_view/zoom'
import { ZoomView } from '@/app/widgets/zoom_view/zoom_view'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { savePhotoProvider } from '@/features/media/data/save_photo'
import type { ImageAttachment } from '@/features/media/domain/visual_media'
import { MediaImage } from '@/features/media/presentation/media_image'
import type { Loaded } from '@/platform/container/container'
import { useScope, useWatch } from '@/platform/container/react'
import type { ChatMessage } from '../../domain/chat_message'
import { distantMessageProvider, singleMessageProvider } from '../message/single_message'
import styles from './chat_photo_screen.module.css'

const photoTexts = texts({
  en: {
    photo: 'Photo',
    unavailable: 'Photo unavailable',
    save: 'Save photo',
    saved: 'Photo saved to your phone',
  },
  ru: {
    photo: 'Фотография',
    unavailable: 'Фото недоступно',
    save: 'Сохранить фото',
    saved: 'Фото сохранено на телефон',
  },
})

/** The photo of a message, as large as the screen. `id`: of the conversation. */
export default function ChatPhotoScreen({ id, messageId }: { id: string; messageId: string }) {
  const scope = useScope()
  // The same key serves both providers: the message is watched through singleMessageProvider,
  // while a retry refreshes the controller of distantMessageProvider.
  const key = { conversationId: id, id: messageId }
  return (
    <ChatPhotoView
      message={useWatch(singleMessageProvider(key))}
      retry={() => scope.read(distantMessageProvider(key).controller).refreshQuietly()}
    />
  )
}

interface ChatPhotoViewProps {
  message: Loaded<ChatMessage>
  retry: () => unknown
}

/**
 * A value is looked at before busy and error, so a photo already here stays on the screen during a
 * refresh or after a failed one. A message that is here but has no photo gets the notice without a
 * retry; the spinner and the error appear only while there is no message at all.
 */
export function ChatPhotoView({ message: { value, busy, error }, retry }: ChatPhotoViewProps) {
  const t = useTexts(photoTexts)
  const photo = value?.photo
  return (
    <div className={styles.screen}>
      <TopBar>{photo && <SaveButton key={photo.id} photo={photo} />}</TopBar>
      <div className={styles.content}>
        {photo ? (
          <Photo key={photo.id} photo={photo} />
        ) : value ? (
          <MessageView text={t.unavailable} />
        ) : busy ? (
          <Spinner size={32} stroke={3} />
        ) : (
          <ErrorRetry error={error} onRetry={retry} notFoundText={t.unavailable} />
        )}
      </div>
    </div>
  )
}

function Photo({ photo }: { photo: ImageAttachment }) {
  const t = useTexts(photoTexts)
  // The initializer runs once per mount, so the same Zoom object lasts through all renders.
  // Created directly in the body, it would be replaced at each render and lose its state.
  const [zoom] = useState(() => new Zoom(5))
  return (
    <ZoomView zoom={zoom} label={t.photo} aspect={photo.width / photo.height}>
      <MediaImage media={photo} alt="" />
    </ZoomView>
  )
}

/** Saves only as long as this button is there: not a photo that was deleted, or left, meanwhile. */
function SaveButton({ photo }: { photo: ImageAttachment }) {
  const t = useTexts(photoTexts)
  const { showFeedback } = useUserActions()
  const savePhoto = useWatch(savePhotoProvider)
  const [isSaving, setIsSaving] = useState(false)
  // One controller for the life of this button, since an aborted signal can't be used again. The
  // key on the button gives another photo a new one.
  const [closed] = useState(() => new AbortController())
  // The cleanup aborts the signal that a running save was given. Without it the save would not
  // hear that the button is gone.
  useEffect(() => () => closed.abort(), [closed])

  const save = async () => {
    setIsSaving(true)
    try {
      // The feedback depends on the result: a save that resolves to false ends without a word.
      if (await savePhoto(photo.id, closed.signal)) void showFeedback(t.saved)
    } finally {
      // Runs after a failure as well, so the button doesn't stay busy; the error itself still
      // passes on to whoever called save.
      setIsSaving(false)
    }
  }
  return <IconButton icon={Download} label={t.save} busy={isSaving} onClick={save} />
}
