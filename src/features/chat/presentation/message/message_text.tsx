/*
 * Cuts a message's text at the links found in it and draws those as anchors between stretches of
 * plain text. A click doesn't follow the anchor: `Link` first asks whether the address is that of
 * a stream, then of a profile, and goes there within the app. What is neither is opened
 * externally, with a notice if that fails.
 */
import { type MouseEvent, useMemo } from 'react'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { liveLinksProvider } from '@/features/live/domain/live_links'
import { streamLocation } from '@/features/live/live_locations'
import { profileLinksProvider } from '@/features/people/domain/profile_links'
import { profileLocation } from '@/features/profile/profile_locations'
import { useScope } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { openExternally } from '@/platform/page/external_links'
import { messageLinks } from '../../domain/message_links'
import styles from './message_text.module.css'

const linkTexts = texts({
  en: { notOpened: 'Couldn’t open the link' },
  ru: { notOpened: 'Не удалось открыть ссылку' },
})

/** The words of a message, with its web addresses to tap on. */
export function MessageText({ text }: { text: string }) {
  // The links must come in order and without overlap, as each plain stretch runs from the end of
  // the link before to the start of this one. Links at 4 to 10 and 15 to 20 leave 0 to 4, 10 to
  // 15, and the rest from 20. Without links, the last slice is the whole text.
  const links = useMemo(() => messageLinks(text), [text])
  return (
    <>
      {links.map(({ start, end, url }, i) => (
        <span key={start}>
          {text.slice(links[i - 1]?.end ?? 0, start)}
          <Link url={url}>{text.slice(start, end)}</Link>
        </span>
      ))}
      {text.slice(links.at(-1)?.end ?? 0)}
    </>
  )
}

function Link({ url, children }: { url: URL; children: string }) {
  const t = useTexts(linkTexts)
  const scope = useScope()
  const { nav } = usePage()
  const { showFeedback } = useUserActions()
  const open = (event: MouseEvent) => {
    event.preventDefault()
    // If a provider gives nothing to read, its id is undefined and the address falls through to
    // the next case.
    const streamId = scope.read(liveLinksProvider.ifReadable)?.idFrom(url)
    const userId = scope.read(profileLinksProvider.ifReadable)?.idFrom(url)
    if (streamId) void nav.push(streamLocation(streamId))
    else if (userId) void nav.push(profileLocation(userId))
    else if (!openExternally(url)) void showFeedback(t.notOpened)
  }
  return (
    <a className={styles.link} href={url.href} onClick={open}>
      {children}
    </a>
  )
}
