/*
 * Draws the title of the page for sharing a stream, with a warning below it when the stream is by
 * invitation.
 */
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { liveStreamProvider } from './live_room'
import styles from './live_share_header.module.css'

const headerTexts = texts({
  en: {
    title: 'Share stream',
    isPrivate: 'Private stream: the recipient needs the host’s permission.',
  },
  ru: {
    title: 'Поделиться эфиром',
    isPrivate: 'Закрытый эфир: получателю потребуется разрешение ведущего.',
  },
})

/** Over those to whom a stream can be sent. */
export default function LiveShareHeader({ streamId }: { streamId: string }) {
  const t = useTexts(headerTexts)
  const { page } = usePage()
  // While the room has no stream yet, this is false, so the warning waits until the visibility is
  // known and doesn't flash up for a public stream.
  const isPrivate = useWatch(liveStreamProvider(streamId), each => each?.visibility === 'inviteOnly')
  return (
    <header className={styles.header}>
      <h2 id={page.titleId}>{t.title}</h2>
      {isPrivate && <p>{t.isPrivate}</p>}
    </header>
  )
}
