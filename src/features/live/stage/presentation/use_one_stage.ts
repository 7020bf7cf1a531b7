/*
 * Keeps a guest from leaving the air unasked, in two ways. Closing the stream they are on passes a
 * guard, and opening another stream puts a question first. Until that question is answered the
 * hook gives false, so the caller holds the new stream back.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { family } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { useGuard, useLife, usePage } from '@/platform/navigation/use_page'
import { endQuestions } from '../../presentation/end_questions'
import { openStreamsProvider } from '../../presentation/open_streams'
import { liveGuestProvider } from './live_guest'

const isOnOtherStageProvider = family('isOnOtherStage', (ref, streamId: string) => {
  // Entries without a stream id yet are skipped; the first one with a different id counts.
  const other = ref.watch(
    openStreamsProvider,
    streams => streams.find(each => each.streamId !== undefined && each.streamId !== streamId)?.streamId,
  )
  return other !== undefined && ref.watch(liveGuestProvider(other), onAir => onAir !== undefined)
})

/**
 * Guests leave the air when they close the stream, or open another one: they are asked before. Gives whether this stream
 * may be watched. `isOn`: it can be.
 */
export function useOneStage(streamId: string, isOn: boolean) {
  const { guest, closing, opening } = useTexts(endQuestions)
  const { nav, page } = usePage()
  const { showConfirmDialog } = useDialogs()
  const isSent = useWatch(liveGuestProvider(streamId), onAir => onAir !== undefined)
  const { leave } = useOperations(liveGuestProvider(streamId))
  const close = async () => {
    const isAgreed = await showConfirmDialog({ ...guest, message: closing })
    if (isAgreed) leave()
    return isAgreed
  }
  // The guard stands only while the member is on air here. Its answer decides whether the page may
  // close, and `leave` runs only after a yes.
  useGuard(isSent ? close : undefined)

  const [isAgreed, setAgreed] = useState(false)
  const isOnOther = useWatch(isOnOtherStageProvider(streamId))
  const isAsked = useLife().isPainted && isOn && isOnOther && !isAgreed
  const ask = useEffectEvent(async (withdrawn: AbortSignal) => {
    const agrees = await showConfirmDialog({ ...guest, message: opening, withdrawn })
    // A question withdrawn by the cleanup below is no refusal: without this return, its result
    // could close the page.
    if (withdrawn.aborted) return
    if (agrees) setAgreed(true)
    else nav.close(page)
  })
  useEffect(() => {
    if (!isAsked) return undefined
    const question = new AbortController()
    void ask(question.signal)
    return () => question.abort()
  }, [isAsked])
  return isOn && !isAsked
}
