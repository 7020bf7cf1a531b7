/*
 * A button for viewers that opens the gift sheet of one stream, holds no state of its own, and
 * gives the sheet the stream's id together with the function that closes it.
 */
import { Gift } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { GiftSheet } from './gift_sheet'

const buttonTexts = texts({ en: { give: 'Send a gift' }, ru: { give: 'Подарить подарок' } })

/** For all who watch: nobody gives to themselves. */
export function LiveGiftButton({ streamId }: { streamId: string }) {
  const t = useTexts(buttonTexts)
  const { showAppSheet } = useDialogs()
  const open = () => void showAppSheet(close => <GiftSheet streamId={streamId} close={close} />)
  return <IconButton icon={Gift} label={t.give} onClick={open} />
}
