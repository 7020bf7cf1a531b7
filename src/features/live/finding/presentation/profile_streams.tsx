/*
 * Shows up to two tiles on a profile: the stream that its owner is in, and a notice with a button
 * when the member has closed their own streams to that person. `ProfileStreams` watches both facts
 * by user id and passes them down. The tiles themselves load nothing, so they can be drawn
 * wherever a stream or a `reopen` operation is at hand.
 */
import { ChevronRight } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { dot } from '@/core/l10n/dot'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserNames } from '@/features/people/presentation/user_names'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { LiveStream } from '../../domain/live_stream'
import { streamLocation } from '../../live_locations'
import { LiveBadge } from '../../presentation/widgets/live_badge'
import { onAirOfProvider, shutOutProvider } from './host_now'
import styles from './profile_streams.module.css'

/**
 * `with` and `at` read the same in English but not in Russian, where being the host and being a
 * guest need different words. Keep both keys.
 */
const streamTexts = texts({
  en: {
    now: 'On air now',
    with: 'On air now with',
    at: 'On air now with',
    watch: 'watch',
    closed: 'You closed your streams to them',
    reopen: 'Reopen',
  },
  ru: {
    now: 'Сейчас в эфире',
    with: 'Сейчас в эфире, в гостях',
    at: 'Сейчас в эфире у',
    watch: 'смотреть',
    closed: 'Вы закрыли для этого человека свои эфиры',
    reopen: 'Открыть',
  },
})

/** On a profile: the stream of its owner, and whether they are shut out from the streams of the member who looks. */
export function ProfileStreams({ userId }: { userId: string }) {
  const { value: stream } = useWatch(onAirOfProvider(userId))
  const { value: isShutOut } = useWatch(shutOutProvider(userId))
  const { reopen } = useOperations(shutOutProvider(userId))
  // The two tiles don't exclude each other: either, both or neither may stand here, also while a
  // value has not arrived.
  return (
    <>
      {stream && <OnAir userId={userId} stream={stream} />}
      {isShutOut && <ShutOut reopen={reopen} />}
    </>
  )
}

export function ShutOut({ reopen }: { reopen: () => unknown }) {
  const t = useTexts(streamTexts)
  return (
    <div className={styles.tile}>
      <p>{t.closed}</p>
      <Button kind="text" onClick={reopen}>
        {t.reopen}
      </Button>
    </div>
  )
}

export function OnAir({
  userId,
  stream: { id, title, host, guests },
}: {
  userId: string
  stream: LiveStream
}) {
  const t = useTexts(streamTexts)
  const { nav } = usePage()
  // The owner of the profile may be on air as a guest. If A hosts and B is the guest, A's profile
  // names B, and B's profile names A.
  const isHost = host.id === userId
  // Only a host without guests leaves this empty, and then the line says just that they are on
  // air.
  const others = isHost ? guests : [host]
  return (
    <div className={styles.tile} data-live>
      <LiveBadge />
      <div>
        <button type="button" onClick={() => void nav.push(streamLocation(id))}>
          {title}
        </button>
        <small>
          {others.length === 0 ? (
            t.now
          ) : (
            <>
              {isHost ? t.with : t.at} <UserNames users={others} isLink />
            </>
          )}
          {dot}
          {t.watch}
        </small>
      </div>
      <ChevronRight aria-hidden="true" />
    </div>
  )
}
