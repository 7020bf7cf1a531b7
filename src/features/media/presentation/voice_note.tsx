/*
 * Draws a voice message with a play button, a waveform to seek in and, once it is loaded, a speed
 * button. The notes share one player, and each picks its own playback out of that state by id.
 * Taps go to the player, and what they change comes back through the watched state.
 */
import { CirclePause, CirclePlay } from 'lucide-react'
import { useCallback, useEffect } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useHandler } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import type { AudioAttachment } from '../domain/audio_attachment'
import { voicePlayerProvider } from '../playback/voice_player'
import styles from './voice_note.module.css'
import { Waveform } from './waveform'

const noteTexts = texts({
  en: { play: 'Play the voice message', pause: 'Pause', speed: 'Speed' },
  ru: { play: 'Слушать голосовое', pause: 'Пауза', speed: 'Скорость' },
})

/** A voice message: its sound, and the way to any place in it. */
export function VoiceNote({ note }: { note: AudioAttachment }) {
  const t = useTexts(noteTexts)
  const player = useOperations(voicePlayerProvider)
  // While note a is loaded, note b gets undefined here: it shows the play icon and no speed
  // button.
  const playback = useWatch(voicePlayerProvider, state => (state.id === note.id ? state : undefined))
  // Read when called, not when rendered, since the waveform asks on each animation frame. A new
  // function on each render would restart the waveform's drawing effect.
  const positionNow = useCallback(() => player.position, [player])
  const { isPainted } = useLife()
  // The effect below depends on this boolean and not on the playback: a new playback object would
  // run its cleanup and end the note while it plays.
  const isLoaded = playback !== undefined
  // Once a note has left the screen, nobody could silence it.
  useEffect(() => (isLoaded ? () => player.end(note.id) : undefined), [isLoaded, player, note.id])
  useEffect(() => player.setCovered(note.id, !isPainted), [player, note.id, isPainted])

  return (
    <div className={styles.note}>
      <IconButton
        icon={playback?.isPlaying ? CirclePause : CirclePlay}
        size={34}
        label={playback?.isPlaying ? t.pause : t.play}
        onClick={() => player.toggle(note)}
      />
      <div className={styles.way}>
        <Waveform
          note={note}
          playback={playback}
          positionNow={positionNow}
          seek={useHandler((share: number) => player.seek(note, share))!}
        />
        {playback && (
          <button
            type="button"
            aria-label={`${t.speed} ${playback.speed}x`}
            onClick={() => player.changeSpeed()}
          >
            {playback.speed}x
          </button>
        )}
      </div>
    </div>
  )
}
