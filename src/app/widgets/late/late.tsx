import {
  type ComponentType,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useState,
} from 'react'
import { findNewerBuildProvider, type NewerBuild } from '@/core/config/newer_build'
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { keepTrue, Upkeep } from '@/core/values/upkeep'
import { Controller, controllerFamily } from '@/platform/container/container'
import { useWatch } from '@/platform/container/react'
import { quietMoment } from '@/platform/time/quiet_moment'
import { wait } from '@/platform/time/timers'
import { updatesProvider } from '@/platform/worker/updates'
import { Spinner } from '../button/button'
import { ErrorRetry } from '../states/states'
import styles from './late.module.css'

const lateTexts = texts({
  en: { failed: "This part of the app couldn't be loaded. Check the internet and try again." },
  ru: { failed: 'Не удалось загрузить эту часть приложения. Проверьте интернет и попробуйте ещё раз.' },
})

class FileUnavailable extends UserFacingError {
  override readonly name = 'FileUnavailable'

  text(l10n: AppLocalizations) {
    return l10n.of(lateTexts).failed
  }
}

/** The files of all late views, also of those that another late view brings along. */
const files = new Set<{ ask(): Promise<void> }>()

/** The files of the views that most members open first. */
const nextFiles = new Set<{ ask(): Promise<void> }>()

/** Reads these files at once: before the next tap there may be no quiet moment. */
export async function readNext() {
  await Promise.all(Array.from(nextFiles, file => file.ask()))
}

/** In milliseconds: the start belongs to what the member came for. */
const start = 5_000

/** In milliseconds: the same for a view that nobody has asked for, on a single screen. */
const rest = 1_000

/** Reads all files, one at a time, so that nobody has to wait when a view is first shown. */
export async function readAhead() {
  await wait(start)
  for (const file of files) {
    await quietMoment()
    // Whoever is shown the view asks again, and hears why.
    await file.ask().catch(() => {})
  }
}

/**
 * A view whose file comes when it is first shown, if it was not read ahead. It takes the place of React's `lazy` and
 * `Suspense`: they hold back for 300 ms what has come, and never ask again for what has not.
 *
 * `frame` is drawn around the wait, so that a page has its way back before its file. `isRare`: large and not for
 * everybody, so it is not read ahead. `isNext`: most members open it next, so it is read before all others.
 * `isUnasked`: nobody has asked for it, so it leaves the first moments, and any touch, to what somebody wants.
 */
export function late<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  frame: (wait: ReactNode) => ReactNode = wait => wait,
  { isRare = false, isNext = false, isUnasked = false } = {},
) {
  const file: LateFile<Props> = {
    isUnasked,
    ask: async () => {
      file.View ??= (await load()).default
    },
  }
  if (!isRare) files.add(file)
  if (isNext) nextFiles.add(file)
  return (props: Props) => <Late file={file} frame={frame} props={props} />
}

interface LateFile<Props> {
  View?: ComponentType<Props>
  readonly isUnasked: boolean
  ask(): Promise<void>
}

/** A file that did not load. It is asked for as long as somebody looks; the state tells whether it is there. */
class MissingFile extends Controller<boolean> {
  readonly upkeep = new Upkeep(() => (this.state ? undefined : this.#ask))
  readonly #ask = async () => {
    await this.file.ask()
    this.state = true
  }

  constructor(private readonly file: Pick<LateFile<never>, 'ask'>) {
    super(false)
    this.upkeep.failed(undefined)
  }

  override dispose() {
    this.upkeep.stop()
  }
}

const missingFileProvider = controllerFamily('missingFile', (ref, file: Pick<LateFile<never>, 'ask'>) => {
  const missing = new MissingFile(file)
  keepTrue(ref, missing)
  return missing
})

interface LateProps<Props> {
  file: LateFile<Props>
  frame: (wait: ReactNode) => ReactNode
  props: Props
}

function Late<Props extends object>({ file, frame, props }: LateProps<Props>) {
  const updates = useWatch(updatesProvider)
  const findNewerBuild = useWatch(findNewerBuildProvider)
  const [newer, setNewer] = useState<NewerBuild>()
  const [state, setState] = useState<'waiting' | 'there' | 'failed'>(file.View ? 'there' : 'waiting')
  const ask = () =>
    file.ask().then(
      () => setState('there'),
      async () => {
        const offer = findNewerBuild().then(setNewer, () => {})
        // On a dead line, that would not be known for long.
        await Promise.race([offer, wait(rest)])
        setState('failed')
      },
    )
  const begin = useEffectEvent(async () => {
    if (file.isUnasked && !file.View) {
      await wait(rest)
      await quietMoment()
    }
    await ask()
  })
  // Also when the file has come since this was drawn: then `ask` draws it.
  useLayoutEffect(() => void begin(), [])

  const askAgain = async () => {
    await ask()
    // Some browsers remember that a file has failed, and a newer build has other files: then only a new start helps.
    // Without a network that would cost the member the whole app.
    if (!file.View && (await updates.isServerThere())) await updates.restart()
  }

  if (file.View) return <file.View {...props} />
  return frame(
    state === 'failed' ? (
      <Missing file={file} come={() => setState('there')} retry={askAgain} newer={newer} />
    ) : (
      <div className={styles.wait}>
        <Spinner size={36} stroke={3} />
      </div>
    ),
  )
}

interface MissingProps {
  file: Pick<LateFile<never>, 'ask'>
  come: () => void
  retry: () => Promise<void>
  newer: NewerBuild | undefined
}

/** Also beside an offer the file is asked for: it may have been the line after all. */
function Missing({ file, come, retry, newer }: MissingProps) {
  const isThere = useWatch(missingFileProvider(file))
  const show = useEffectEvent(come)
  useEffect(() => {
    if (isThere) show()
  }, [isThere])
  const failure = <ErrorRetry error={new FileUnavailable()} onRetry={retry} />
  return newer ? <newer.Offer>{failure}</newer.Offer> : failure
}
