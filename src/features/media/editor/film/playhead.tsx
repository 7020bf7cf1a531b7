import type { CSSProperties } from 'react'
import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import { useWatch } from '@/platform/container/react'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import { filmEditorProvider } from './film_editor'
import styles from './playhead.module.css'

export const minutes = (micros: number) => formatMinutesSeconds(Math.floor(micros / 1000))

/** Where the picture is, over whatever shows the time from the first picture to the last. */
export function Playhead({ film }: { film: OpenedFilm }) {
  const { cut, position } = useWatch(filmEditorProvider(film))
  const share = Math.max(0, Math.min(1, (position - cut.start) / (cut.end - cut.start)))
  return <i className={styles.playhead} style={{ '--share': share } as CSSProperties} />
}
