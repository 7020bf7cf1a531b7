/*
 * Draws the controls for the last step before a stream starts: closing, flipping the camera, the
 * title, the audience and the start button. The plan comes in by props and edits go back through
 * `changePlan`, so no copy of it is held here. The title limit and the subscription are watched
 * from providers. These, together with the phase, decide which controls can be used.
 */
import { Radio, SwitchCamera } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { Segments } from '@/app/widgets/fields/segments'
import { TextField } from '@/app/widgets/fields/text_field'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { tavoPlusProvider } from '@/features/subscriptions/presentation/tavo_plus'
import { type Loaded, provider } from '@/platform/container/container'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { liveLimitsProvider } from '../../domain/live_limits'
import type { LiveVisibility } from '../../domain/live_stream'
import type { LiveHostState } from '../domain/live_host_state'
import styles from './live_host.module.css'
import { PrivateNote } from './private_note'
import type { StreamPlan } from './stream_plan'

const setUpTexts = texts({
  en: {
    close: 'Close',
    flip: 'Flip camera',
    title: 'Stream title',
    goLive: 'Go live',
    audience: 'Who can watch',
    everyone: 'Everyone',
    private: 'Private · Tavo+',
  },
  ru: {
    close: 'Закрыть',
    flip: 'Сменить камеру',
    title: 'Название эфира',
    goLive: 'Начать эфир',
    audience: 'Кто может смотреть',
    everyone: 'Для всех',
    private: 'Закрытый · Tavo+',
  },
})

interface SetUpProps extends Pick<LiveHostState, 'phase'> {
  /**
   * While true, the title and the audience are locked, so the plan can't be edited from here
   * during the start.
   */
  isStarting: boolean
  plan: StreamPlan
  /**
   * Takes just the fields that change: the title field sends only `title`, the audience only
   * `visibility`, and merging them is up to the receiver.
   */
  changePlan: (change: Partial<StreamPlan>) => void
  flipCamera: () => unknown
  start: () => Promise<void>
}

/** Public streams need no Tavo+, so nobody is asked whether the member has it. */
const notAskedProvider = provider('tavoPlusNotAsked', (): Loaded<boolean> => ({ value: true, busy: false }))

/** The last look before others see it. */
export function SetUp(props: SetUpProps) {
  const { phase, isStarting, plan, changePlan, flipCamera, start } = props
  const { title, visibility } = plan
  const t = useTexts(setUpTexts)
  const { nav, page } = usePage()
  const { titleMax } = useWatch(liveLimitsProvider)
  const isPrivate = visibility === 'inviteOnly'
  // The hook is called on every render and only its argument varies, as hooks must not be called
  // conditionally. For a public stream the stand-by provider answers true at once, so the rule
  // below needs no special case.
  const tavoPlus = useWatch(isPrivate ? tavoPlusProvider : notAskedProvider)
  // A title of blanks is trimmed to nothing and doesn't count. Comparing with true also holds back
  // a private stream while the subscription is still unknown: undefined blocks the start just as
  // false does.
  const canStart = phase === 'preview' && title.trim() !== '' && tavoPlus.value === true
  // Closing stays possible in every phase, while the camera can be flipped only in the preview.
  // The note on private streams gets the same subscription state that the start button depends on,
  // so the two agree.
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
          onChanged={title => changePlan({ title })}
          maxLength={titleMax}
          disabled={isStarting}
          autoComplete="off"
          enterKeyHint="done"
        />
        <Segments<LiveVisibility>
          label={t.audience}
          options={[
            { value: 'public', label: t.everyone },
            { value: 'inviteOnly', label: t.private },
          ]}
          value={visibility}
          onChanged={visibility => changePlan({ visibility })}
          disabled={isStarting}
        />
        {isPrivate && <PrivateNote tavoPlus={tavoPlus} isStarting={isStarting} />}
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
