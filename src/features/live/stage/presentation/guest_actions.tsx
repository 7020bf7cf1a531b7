/*
 * Gives the host two buttons beside a guest: one mutes or unmutes, the other takes the guest off
 * air. Whether the guest is muted is read from the live room, while the changes go through the
 * operations of `liveSeatsProvider`, so the icon follows the room's list and not the tap. Two
 * local flags cover the time of the requests.
 */
import { Mic, MicOff, X } from 'lucide-react'
import { useState } from 'react'
import { useHandler } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOperations, useWatch } from '@/platform/container/react'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveSeatsProvider } from './live_seats'
import styles from './seats.module.css'

const actionTexts = texts({
  en: {
    mute: (name: string) => `Mute ${name}’s microphone`,
    unmute: (name: string) => `Unmute ${name}’s microphone`,
    takeOff: 'Take off air',
  },
  ru: {
    mute: name => `Заглушить микрофон гостя ${name}`,
    unmute: name => `Включить микрофон гостя ${name}`,
    takeOff: 'Убрать из эфира',
  },
})

/** Beside the name of a guest, for the host. */
export function GuestActions({ streamId, guest }: { streamId: string; guest: UserSummary }) {
  const t = useTexts(actionTexts)
  // Until the room has a value, the guest counts as not muted, and the button offers to mute.
  const isMuted = useWatch(
    liveRoomProvider(streamId),
    ({ value }) => value?.mutedGuestIds.includes(guest.id) ?? false,
  )
  const { setMuted, takeOff } = useOperations(liveSeatsProvider(streamId))
  const name = guest.displayName
  const [isMuting, setMuting] = useState(false)
  // Removing disables both buttons, muting only its own, so a guest can be taken off air while a
  // mute request is still under way.
  const [isRemoving, setRemoving] = useState(false)
  const mute = useHandler(async () => {
    setMuting(true)
    // `finally` clears the flag after a failure, too, or the button would stay disabled; the
    // rejection still goes on to `useHandler`.
    await setMuted(guest, !isMuted).finally(() => setMuting(false))
  })
  const remove = useHandler(async () => {
    setRemoving(true)
    await takeOff(guest).finally(() => setRemoving(false))
  })
  const muteLabel = isMuted ? t.unmute(name) : t.mute(name)
  const Icon = isMuted ? MicOff : Mic
  return (
    <span className={styles.actions}>
      <button
        type="button"
        title={muteLabel}
        aria-label={muteLabel}
        disabled={isMuting || isRemoving}
        data-muted={isMuted || undefined}
        onClick={mute}
      >
        <Icon size={18} aria-hidden="true" />
      </button>
      <button type="button" title={t.takeOff} aria-label={t.takeOff} disabled={isRemoving} onClick={remove}>
        <X size={18} aria-hidden="true" />
      </button>
    </span>
  )
}
