/*
 * Offers the member a profile photo, from the gallery or the camera, and leads on to the reels
 * with or without one. The screen gathers the account, the state of the waiting photo change and
 * the actions, and hands them to a view that works from its props. A chosen photo comes back to
 * the view as `coming` while it waits to be sent, so the member sees it and can continue before
 * the service has it.
 */
import { Camera, Image } from 'lucide-react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { ScrollFill } from '@/app/widgets/layout/scroll_fill'
import { ErrorRetry } from '@/app/widgets/states/states'
import { meProvider } from '@/core/auth/me'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { PhotoSource } from '@/features/media/data/media_picker'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { reelsLocation } from '@/features/posts/posts_locations'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import styles from './add_photo_screen.module.css'
import { comingPhotoProvider, isAvatarChangingProvider, isAvatarLeavingProvider } from './avatar'
import { useChangeAvatar } from './change_avatar'
import { ComingAvatar } from './coming_avatar'
import { photoTexts } from './photo_texts'

const addTexts = texts({
  en: {
    title: 'Add a profile photo',
    reason: "So people know it's you",
    next: 'Continue',
    skip: 'Skip',
  },
  ru: {
    title: 'Добавьте фото профиля',
    reason: 'Так вас сразу узнают',
    next: 'Продолжить',
    skip: 'Пропустить',
  },
})

/** The last step of joining. */
export default function AddPhotoScreen() {
  const { nav } = usePage()
  const me = useOperations(meProvider)
  return (
    <AddPhotoView
      me={useWatch(myAccountProvider)}
      isChanging={useWatch(isAvatarChangingProvider)}
      isLeaving={useWatch(isAvatarLeavingProvider)}
      coming={useWatch(comingPhotoProvider)}
      retry={() => me.refreshQuietly()}
      choose={useChangeAvatar()}
      leave={() => nav.go(reelsLocation())}
    />
  )
}

interface AddPhotoViewProps {
  me: Loaded<UserSummary>
  isChanging: boolean
  /**
   * Disables both ways of choosing while a change is just being sent. Leaving stays possible,
   * since the change waits in the outbox and goes on without this screen.
   */
  isLeaving?: boolean
  coming?: Blob | undefined
  retry: () => unknown
  choose: (source: PhotoSource) => unknown
  leave: () => void
}

export function AddPhotoView({ me, isChanging, isLeaving, coming, retry, choose, leave }: AddPhotoViewProps) {
  const t = useTexts(addTexts)
  const photo = useTexts(photoTexts)
  const { page } = usePage()
  // A loaded user comes first: the avatar stays even when a later refresh is busy or has failed.
  // The spinner and the retry appear only while there is no user.
  const { value: user, busy, error } = me
  // A photo still on its way counts as well. With one, "Continue" leads as the filled button and
  // the gallery button becomes outlined; without one, the gallery button is filled and "Skip"
  // stands last. Both ways out call the same `leave`.
  const hasPhoto = user?.avatar !== undefined || coming !== undefined
  return (
    <ScrollFill>
      <div className={styles.middle}>
        <h1 id={page.titleId}>{t.title}</h1>
        <p>{t.reason}</p>
        <div className={styles.avatar}>
          {user ? (
            <ComingAvatar user={user} size={140} ring="new" isChanging={isChanging} coming={coming} />
          ) : busy ? (
            <Spinner size={32} stroke={3} />
          ) : (
            <ErrorRetry error={error} onRetry={retry} />
          )}
        </div>
      </div>
      <div className={styles.choices}>
        {hasPhoto && <Button onClick={leave}>{t.next}</Button>}
        <Button
          kind={hasPhoto ? 'outlined' : 'filled'}
          icon={<Image aria-hidden="true" />}
          disabled={isLeaving}
          onClick={() => choose('gallery')}
        >
          {photo.choose}
        </Button>
        <Button
          kind="outlined"
          icon={<Camera aria-hidden="true" />}
          disabled={isLeaving}
          onClick={() => choose('camera')}
        >
          {photo.take}
        </Button>
        {!hasPhoto && (
          <Button kind="text" onClick={leave}>
            {t.skip}
          </Button>
        )}
      </div>
    </ScrollFill>
  )
}
