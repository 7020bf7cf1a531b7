/*
 * Opens the gift sheet of a stream from an icon button, and renders nothing when the signed-in
 * member is its host.
 */
import { Gift } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { GiftSheet } from './gift_sheet'

const buttonTexts = texts({ en: { give: 'Send a gift' }, ru: { give: 'Подарить подарок' } })

interface LiveGiftButtonProps {
  streamId: string
  hostId: string
}

/** Not for the host, who may watch from another phone: nobody gives to themselves. */
export function LiveGiftButton({ streamId, hostId }: LiveGiftButtonProps) {
  const t = useTexts(buttonTexts)
  // Compares accounts, not devices, so the host is recognised on a second phone too.
  const isHost = useWatch(sessionUserIdProvider) === hostId
  const { showAppSheet } = useDialogs()
  // The dialog supplies `close`, which the sheet calls once a gift was given.
  const open = () => void showAppSheet(close => <GiftSheet streamId={streamId} close={close} />)
  return isHost ? null : <IconButton icon={Gift} label={t.give} onClick={open} />
}
