/*
 * Shows a warning while the stream with the given id is open to invited people only.
 */
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { liveStreamProvider } from '../../presentation/live_room'

const noteTexts = texts({
  en: { isPrivate: 'Private stream: the recipient needs the host’s permission.' },
  ru: { isPrivate: 'Закрытый эфир: получателю потребуется разрешение ведущего.' },
})

/** Tells who shares a private stream that not everybody may open it. */
export default function PrivateStreamNote({ streamId }: { streamId: string }) {
  const t = useTexts(noteTexts)
  // Watches just the yes or no. While no stream is known the comparison gives false, and nothing
  // is drawn.
  const isPrivate = useWatch(liveStreamProvider(streamId), each => each?.visibility === 'inviteOnly')
  return isPrivate && <p>{t.isPrivate}</p>
}
