/*
 * Draws the controls over the host's preview: close, flip camera, the title field and the start
 * button. It holds no state of its own, since the title and the phase come from the caller and
 * edits go back through `setTitle`. The phase decides which controls respond.
 */
import { Radio, SwitchCamera } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { TextField } from '@/app/widgets/fields/text_field'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { LiveHostState } from '../../domain/live_host_state'
import { liveLimitsProvider } from '../../domain/live_limits'
import styles from './live_host.module.css'

const setUpTexts = texts({
  en: {
    close: 'Close',
    flip: 'Flip camera',
    title: 'Stream title',
    goLive: 'Go live',
  },
  ru: {
    close: 'Закрыть',
    flip: 'Сменить камеру',
    title: 'Название эфира',
    goLive: 'Начать эфир',
  },
})

/**
 * `phase` is picked from the host's state, so its possible values stay in step with the
 * controller's.
 */
interface SetUpProps extends Pick<LiveHostState, 'phase'> {
  title: string
  /**
   * Gets each edit of the field; the caller must pass the new text back as `title`, or the field
   * won't show it.
   */
  setTitle: (title: string) => void
  flipCamera: () => unknown
  start: () => Promise<void>
}

/** The last look before everybody sees it. */
export function SetUp({ phase, title, setTitle, flipCamera, start }: SetUpProps) {
  const t = useTexts(setUpTexts)
  const { nav, page } = usePage()
  const { titleMax } = useWatch(liveLimitsProvider)
  // While starting, the title is locked and the button shows itself busy.
  const isStarting = phase === 'starting'
  // A title of spaces alone doesn't count: three spaces trim to nothing, so the button stays
  // disabled. The trimming is for this check and leaves `title` as typed.
  const canStart = phase === 'preview' && title.trim() !== ''
  return (
    <>
      <div className={styles.top}>
        <IconButton icon={CloseIcon} label={t.close} onClick={() => nav.dismiss(page)} />
        <IconButton icon={SwitchCamera} label={t.flip} disabled={phase !== 'preview'} onClick={flipCamera} />
      </div>
      <div className={styles.panel}>
        <TextField
          label={t.title}
          value={title}
          onChanged={setTitle}
          maxLength={titleMax}
          disabled={isStarting}
          autoComplete="off"
          enterKeyHint="done"
        />
        <Button
          icon={<Radio size={20} aria-hidden="true" />}
          busy={isStarting}
          disabled={!canStart}
          onClick={start}
        >
          {t.goLive}
        </Button>
      </div>
    </>
  )
}
