/*
 * Lets a member choose the sound added to a video, its excerpt, and the volume of both sounds. The
 * sheet copies the selection it was opened with into a controller of its own; the controls change
 * that controller, and what it publishes is drawn again. The caller gets the result only through
 * the done action, which is absent while the controller is busy. A track can come from a file or
 * from the reel sounds, and both ways go through the same controller.
 */
import { AudioLines, ChevronRight, Ellipsis, Pause, Play, Replace, Trash2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ListRow } from '@/app/widgets/rows/list_row'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatMinutesSecondsTenths } from '@/core/l10n/time_formats'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { importReelSoundProvider, type ReelSound } from '../../data/reel_sounds'
import { type AudioEdit, lengthOf, shortestExcerpt } from '../../domain/edit/audio_edit'
import { reelSoundTexts } from '../../domain/reel_sound_texts'
import { EditorSlider } from '../editor_slider'
import styles from './audio_edit_sheet.module.css'
import { type EditorAudioController, editorAudioControllerProvider } from './editor_audio_controller'
import { ReelSoundPicker } from './reel_sound_picker'

const sheetTexts = texts({
  en: {
    title: 'Audio',
    done: 'Done',
    original: 'Original audio',
    add: 'Add audio file',
    play: 'Play',
    pause: 'Pause',
    more: 'More',
    replace: 'Replace track',
    remove: 'Remove track',
    reels: 'Reels sounds',
    excerpt: 'Track excerpt',
    start: 'Excerpt start',
    length: 'Excerpt length',
    added: 'Added track',
  },
  ru: {
    title: 'Звук',
    done: 'Готово',
    original: 'Исходный звук',
    add: 'Добавить аудиофайл',
    play: 'Воспроизвести',
    pause: 'Пауза',
    more: 'Ещё',
    replace: 'Заменить дорожку',
    remove: 'Убрать дорожку',
    reels: 'Звуки Reels',
    excerpt: 'Фрагмент дорожки',
    start: 'Начало фрагмента',
    length: 'Длительность фрагмента',
    added: 'Добавленная дорожка',
  },
})

export interface AudioEditSelection {
  /**
   * Undefined when no sound was added; the sheet then offers to add one instead of showing a track
   * and its excerpt.
   */
  readonly track: AudioEdit | undefined
  /**
   * A fraction, where 1 is shown as 100%.
   */
  readonly originalVolume: number
}

/** In microseconds: a tenth of a second, which a member can hear and read. */
const keyStep = 100_000

/**
 * Times here are in microseconds, while the formatter gets whole milliseconds.
 */
const tenths = (micros: number) => formatMinutesSecondsTenths(Math.round(micros / 1000))

interface AudioEditSheetProps extends AudioEditSelection {
  /**
   * Not read by the sheet itself: it travels with the rest of the props into the choice that the
   * controller gets.
   */
  videoDuration: number
  close: (selection: AudioEditSelection) => void
}

/** Which sound lies under a video, which piece of it, and how loud both are. */
export function AudioEditSheet({ close, ...chosen }: AudioEditSheetProps) {
  const t = useTexts(sheetTexts)
  // Made once for each opening, so renders keep asking for the same controller, and later changes
  // of the props don't replace what the member is editing. The symbol equals no other, which keeps
  // two openings with the same selection apart.
  const [choice] = useState(() => ({ ...chosen, opening: Symbol() }))
  const provider = editorAudioControllerProvider(choice)
  const controller = useOperations(provider)
  const { track, originalVolume, isBusy, isPlaying } = useWatch(provider)
  const pickReelSound = usePickReelSound(controller)
  const { isPainted } = useLife()
  // The sound must not play on when the page is no longer painted, for instance when it is
  // covered.
  useEffect(() => {
    if (!isPainted) controller.pause()
  }, [isPainted, controller])
  // While the controller is busy, the fieldset is disabled and the header gets no action, so a
  // selection that is about to change can't be handed over.
  return (
    <>
      <AppSheetHeader
        title={t.title}
        actionLabel={t.done}
        {...(!isBusy && { onAction: () => close({ track, originalVolume }) })}
      />
      <fieldset className={styles.sheet} disabled={isBusy}>
        <Volume
          label={t.original}
          value={originalVolume}
          change={volume => controller.update({ originalVolume: volume })}
        />
        <div className={styles.card}>
          {track ? (
            <Track controller={controller} track={track} isBusy={isBusy} isPlaying={isPlaying} />
          ) : (
            <ListRow
              icon={isBusy ? <Spinner size={20} stroke={2} /> : <AudioLines size={24} aria-hidden="true" />}
              title={t.add}
              trailing={<ChevronRight size={20} aria-hidden="true" />}
              disabled={isBusy}
              onClick={() => controller.pick()}
            />
          )}
        </div>
        <Button kind="outlined" icon={<AudioLines size={18} aria-hidden="true" />} onClick={pickReelSound}>
          {t.reels}
        </Button>
        {track && <Excerpt controller={controller} track={track} />}
        {track && (
          <Volume
            label={t.added}
            value={track.volume}
            change={volume => controller.update({ track: { ...track, volume } })}
          />
        )}
      </fieldset>
    </>
  )
}

/**
 * Gives a function that lets the member pick a reel sound and then imports it as the track.
 */
function usePickReelSound(controller: EditorAudioController) {
  const t = useTexts(reelSoundTexts)
  const { showAppSheet } = useDialogs()
  const importReelSound = useWatch(importReelSoundProvider)
  return async () => {
    // Paused first, so that the preview doesn't play under the picker.
    controller.pause()
    const sound = await showAppSheet<ReelSound>(choose => <ReelSoundPicker choose={choose} />, {
      isTall: true,
    })
    // A picker closed without a choice gives nothing, and the present track stays. The import runs
    // inside importTrack, which supplies the signal that is passed on to it.
    if (sound)
      await controller.importTrack(signal =>
        importReelSound(sound.id, { titleOf: ({ authorName }) => t.by(authorName), signal }),
      )
  }
}

interface TrackProps {
  controller: EditorAudioController
  track: AudioEdit
  isBusy: boolean
  isPlaying: boolean
}

/**
 * One button both plays and pauses: it calls preview either way, and only its icon and label
 * follow isPlaying.
 */
function Track({ controller, track, isBusy, isPlaying }: TrackProps) {
  const t = useTexts(sheetTexts)
  const { showActionSheet } = useDialogs()
  const openMenu = async () => {
    // The values of the menu are functions, so the chosen one is run after the menu has answered.
    // A dismissed menu gives undefined, and nothing is run.
    const act = await showActionSheet<() => unknown>(t.more, [
      { icon: Replace, label: t.replace, value: () => controller.pick() },
      { icon: Trash2, label: t.remove, value: () => controller.update({ track: undefined }) },
    ])
    await act?.()
  }
  return (
    <div className={styles.track}>
      <IconButton
        icon={isPlaying ? Pause : Play}
        label={isPlaying ? t.pause : t.play}
        busy={isBusy}
        onClick={() => controller.preview()}
      />
      <span title={track.title}>{track.title}</span>
      <IconButton icon={Ellipsis} label={t.more} onClick={openMenu} />
    </div>
  )
}

function Excerpt({ controller, track }: { controller: EditorAudioController; track: AudioEdit }) {
  const t = useTexts(sheetTexts)
  const length = lengthOf(track)
  // The longest excerpt comes from the controller. The lower limit of the length slider is the
  // least of three values, so that a very short track doesn't get a minimum above its own length.
  const most = controller.maxExcerptLength
  // A track of 180 seconds with an excerpt of 30 can start at 150 at the latest. If the excerpt
  // fills the track, this is 0: the slider is disabled, and its maximum of 1 keeps the range from
  // being empty.
  const latest = track.duration - length
  return (
    <>
      <div>
        <Label label={t.excerpt} value={`${tenths(track.start)} – ${tenths(track.end)}`} />
        <EditorSlider
          label={t.start}
          min={0}
          max={Math.max(1, latest)}
          value={track.start}
          text={tenths(track.start)}
          keyStep={keyStep}
          disabled={latest <= 0}
          change={start => controller.setExcerptStart(start)}
        />
      </div>
      <div>
        <Label label={t.length} value={tenths(length)} />
        <EditorSlider
          label={t.length}
          min={Math.min(shortestExcerpt, length, most)}
          max={most}
          value={length}
          text={tenths(length)}
          keyStep={keyStep}
          change={next => controller.setExcerptLength(next)}
        />
      </div>
    </>
  )
}

interface VolumeProps {
  label: string
  value: number
  change: (value: number) => void
}

function Volume({ label, value, change }: VolumeProps) {
  // The slider works in whole percent and reports fractions: 0.35 is shown as 35, and a move to 40
  // reports 0.4. A finer volume is only rounded for display until the slider is moved.
  const percent = Math.round(100 * value)
  return (
    <div>
      <Label label={label} value={`${percent}%`} />
      <EditorSlider
        label={label}
        min={0}
        max={100}
        value={percent}
        text={`${percent}%`}
        change={next => change(next / 100)}
      />
    </div>
  )
}

/**
 * Hidden from screen readers, because the slider below carries its own label and value text and
 * they would hear both twice.
 */
function Label({ label, value }: { label: string; value: string }) {
  return (
    <p className={styles.label} aria-hidden="true">
      {label}
      <span>{value}</span>
    </p>
  )
}
