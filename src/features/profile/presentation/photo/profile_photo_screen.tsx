/*
 * Shows one member's photo on the whole screen, with a bar above it. The reference decides where
 * the data comes from: the signed-in member's own account or the profile view of somebody else.
 * Both ways end in the same view, which picks between photo, message, spinner and error. The photo
 * then keeps its own loading state, since the record may arrive while the picture itself fails.
 */
import { useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { NetworkImage } from '@/app/widgets/image/network_image'
import { ErrorRetry, MessageView } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { Zoom } from '@/app/widgets/zoom_view/zoom'
import { ZoomView } from '@/app/widgets/zoom_view/zoom_view'
import { meProvider } from '@/core/auth/me'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Picture } from '@/core/pictures/picture'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { profileViewProvider } from '@/features/people/presentation/profile_view'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import styles from './profile_photo_screen.module.css'

const photoTexts = texts({
  en: { notFound: 'User not found', unavailable: 'Photo unavailable' },
  ru: { notFound: 'Пользователь не найден', unavailable: 'Фото недоступно' },
})

/** A member's photo, as large as the screen. `reference`: the id or the username. */
export default function ProfilePhotoScreen({ reference }: { reference: string }) {
  // Only the id is compared, so the member's own username goes the way of any other member's. The
  // choice is between two components, because each of them calls different hooks.
  return useWatch(sessionUserIdProvider) === reference ? <OwnPhoto /> : <MemberPhoto reference={reference} />
}

function OwnPhoto() {
  // Shown from one provider and refreshed through another: the retry goes to `meProvider`, while
  // the view watches `myAccountProvider`.
  const me = useOperations(meProvider)
  return <ProfilePhotoView member={useWatch(myAccountProvider)} retry={() => me.refreshQuietly()} />
}

function MemberPhoto({ reference }: { reference: string }) {
  const provider = profileViewProvider(reference)
  const profile = useOperations(provider)
  // The view needs only the user out of the profile. `busy` and `error` pass through unchanged,
  // and `value` is left out while there is none.
  const { value, ...state } = useWatch(provider)
  return (
    <ProfilePhotoView
      member={{ ...state, ...(value && { value: value.user }) }}
      retry={() => profile.refreshQuietly()}
    />
  )
}

interface ProfilePhotoViewProps {
  member: Loaded<UserSummary>
  retry: () => unknown
}

export function ProfilePhotoView({ member, retry }: ProfilePhotoViewProps) {
  const t = useTexts(photoTexts)
  const { value: user, busy, error } = member
  // The order matters: a user already there wins over `busy` and `error`, so a refresh, even a
  // failed one, doesn't take the photo off the screen. The spinner and the error are for when
  // nothing is known yet.
  return (
    <div className={styles.screen}>
      {user?.avatar ? (
        <Photo picture={user.avatar} name={user.displayName} />
      ) : user ? (
        <MessageView text={t.unavailable} />
      ) : busy ? (
        <Spinner size={32} stroke={3} />
      ) : (
        <ErrorRetry error={error} onRetry={retry} notFoundText={t.notFound} />
      )}
      <div className={styles.bar}>
        <TopBar title={user && (user.username ?? user.displayName)} />
      </div>
    </div>
  )
}

function Photo({ picture, name }: { picture: Picture; name: string }) {
  // The initializer runs once, so the same `Zoom` lasts through every render; a new one each time
  // would lose how far the photo is zoomed in.
  const [zoom] = useState(() => new Zoom(3))
  const [retries, setRetries] = useState(0)
  const [state, setState] = useState<'loading' | 'shown' | 'broken'>('loading')
  // Going back to 'loading' swaps the error for the spinner, and the raised count gives
  // `NetworkImage` a changed prop for another attempt: 0 at first, 1 after the first retry.
  const retry = () => {
    setState('loading')
    setRetries(retries + 1)
  }
  return (
    <div className={styles.photo}>
      <ZoomView zoom={zoom} label={name} aspect={1}>
        <NetworkImage
          picture={picture}
          retries={retries}
          alt=""
          onLoad={() => setState('shown')}
          onFailed={() => setState('broken')}
        />
      </ZoomView>
      {state === 'loading' && <Spinner size={32} stroke={3} />}
      {state === 'broken' && <ErrorRetry error={undefined} onRetry={retry} />}
    </div>
  )
}
