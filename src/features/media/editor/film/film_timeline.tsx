/*
 * Draws the controls under an opened video and turns presses into operations of the film editor.
 * The timeline and its strip each look the editor up by film, so the cut and the position they
 * watch are shared state that neither passes to the other. Playing, muting and seeking go straight
 * to the editor. Trimming and sound editing first pause it, then wait for a sheet and apply what
 * comes back. Positions are microseconds in the whole film, while the time shown counts from the
 * start of the cut.
 */
import { AudioLines, Pause, Play, Scissors, Volume2, VolumeX } from 'lucide-react'
import { useEffect } from 'react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import type { FilmSpan } from '../../domain/edit/film_cut'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import { type AudioEditSelection, AudioEditSheet } from '../sound/audio_edit_sheet'
import { AudioLane } from '../sound/audio_lane'
import { filmEditorProvider } from './film_editor'
import styles from './film_timeline.module.css'
import { minutes, Playhead } from './playhead'
import { SeekStrip } from './seek_strip'
import { TrimSheet } from './trim_sheet'

const timelineTexts = texts({
  en: {
    play: 'Play',
    pause: 'Pause',
    muted: 'Sound off',
    heard: 'Sound on',
    trim: 'Trim video',
    video: 'Video',
    addAudio: 'Add audio file',
  },
  ru: {
    play: 'Воспроизвести',
    pause: 'Пауза',
    muted: 'Без звука',
    heard: 'Звук включён',
    trim: 'Обрезка видео',
    video: 'Видео',
    addAudio: 'Добавить аудиофайл',
  },
})

/** Below a video: it plays, shows where one is, and what is kept of it and sounds with it. */
export function FilmTimeline({ film }: { film: OpenedFilm }) {
  const t = useTexts(timelineTexts)
  const { showAppSheet } = useDialogs()
  const { runUserAction } = useUserActions()
  const provider = filmEditorProvider(film)
  const editor = useOperations(provider)
  const { isPainted } = useLife()
  // A page that is no longer painted pauses its film; being painted again does not resume it.
  useEffect(() => {
    if (!isPainted) editor.pause()
  }, [isPainted, editor])
  const { cut, position, isPlaying, isStarting, isSeeking } = useWatch(provider)
  // Starting counts as playing, so a second press during the start pauses instead of calling play
  // again.
  const plays = isPlaying || isStarting
  // Start and end are places in the whole film, so the times shown subtract start. With a cut from
  // 2_000_000 to 5_000_000, a position of 6_000_000 is shown as 3_000_000, and one of 1_000_000 as
  // 0.
  const { start, end, isMuted, volume, audio } = cut
  // While a cut is sought, the picture may be from elsewhere.
  const place = Math.max(0, Math.min(end, position) - start)

  const trim = async () => {
    // Playback would carry the picture on while the sheet moves it to the edge being dragged.
    editor.pause()
    // The sheet calls this for each change and does not wait, so the next seek may be asked for
    // before the last has finished.
    const look = (place: number) => void runUserAction(() => editor.seek(place))
    const span = await showAppSheet<FilmSpan>(close => (
      <TrimSheet film={film} span={{ start, end }} look={look} close={close} />
    ))
    // Without a span the cut is unchanged, but the picture may stand at an edge that was only
    // tried, so it goes back to the start of the old cut.
    await (span ? editor.setSpan(span) : editor.seek(start))
  }
  const editAudio = async () => {
    editor.pause()
    // The sheet gets the length of the cut, not of the whole film, and a muted film is handed over
    // as volume 0.
    const selection = await showAppSheet<AudioEditSelection>(close => (
      <AudioEditSheet
        track={audio}
        videoDuration={end - start}
        originalVolume={isMuted ? 0 : volume}
        close={close}
      />
    ))
    if (selection) editor.setSounds(selection.track, selection.originalVolume)
  }

  return (
    <div className={styles.timeline}>
      <div className={styles.controls}>
        <IconButton
          icon={plays ? Pause : Play}
          label={plays ? t.pause : t.play}
          disabled={isSeeking}
          onClick={() => (plays ? editor.pause() : editor.play())}
        />
        <span>
          {minutes(place)} / {minutes(end - start)}
        </span>
        <IconButton
          icon={isMuted ? VolumeX : Volume2}
          label={isMuted ? t.muted : t.heard}
          onClick={() => editor.toggleMuted()}
        />
        <IconButton icon={Scissors} label={t.trim} onClick={trim} />
      </div>
      <Strip film={film} label={t.video} />
      {audio ? (
        <AudioLane film={film} audio={audio} edit={editAudio} />
      ) : (
        <Button kind="outlined" icon={<AudioLines size={18} aria-hidden="true" />} onClick={editAudio}>
          {t.addAudio}
        </Button>
      )}
    </div>
  )
}

/** The strip of the film. When a finger runs over it, the picture follows. */
function Strip({ film, label }: { film: OpenedFilm; label: string }) {
  const provider = filmEditorProvider(film)
  const editor = useOperations(provider)
  const { cut, position } = useWatch(provider)
  const { runUserAction } = useUserActions()
  // The strip covers only the kept part, so a seek from it cannot leave the cut.
  const { start, end } = cut
  return (
    <SeekStrip
      film={film}
      label={label}
      {...{ start, end, position }}
      seek={place => void runUserAction(() => editor.seek(place))}
    >
      <Playhead film={film} />
    </SeekStrip>
  )
}
