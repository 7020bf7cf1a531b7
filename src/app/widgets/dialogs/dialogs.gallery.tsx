/*
 * Shows the dialogs of `useDialogs` in the gallery, each open from the start. An example is a
 * function that gets the dialogs and opens one; `opened` puts it on a phone of its own, where
 * `Opened` runs it on mounting and again at each tap of its button. The answers are thrown away.
 */
import { Clapperboard, Flag, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { Button } from '../button/button'
import { AppSheetHeader } from './sheet_page'
import { useDialogs } from './use_dialogs'

type Dialogs = ReturnType<typeof useDialogs>

function Opened({ open }: { open: (dialogs: Dialogs) => Promise<unknown> }) {
  const dialogs = useDialogs()
  // `void` drops the promise: an effect may return only a cleanup function or nothing.
  const start = useEffectEvent(() => void open(dialogs))
  useEffect(start, [])
  return (
    <Button kind="text" onClick={start}>
      Open
    </Button>
  )
}

/**
 * Takes a function, not an element, because the dialogs come from a hook, which only a component
 * such as `Opened` can call.
 */
const opened = (open: (dialogs: Dialogs) => Promise<unknown>) => (
  <Phone height={480}>
    <Opened open={open} />
  </Phone>
)

/**
 * The labels must differ, since `ActionList` takes them as keys.
 */
const actions = [
  { icon: Clapperboard, label: 'Watch again', subtitle: 'From the beginning', value: 1 },
  { icon: Flag, label: 'Report', value: 2 },
  { icon: Trash2, label: 'Delete', value: 3, destructive: true },
]

/**
 * In the long choice the numbers run from 0 to 11 and 3 is in force, so the fourth row is the
 * marked one. The first confirmation leaves `destructive` out and so gets the default, true; the
 * harmless one has to say false.
 */
export default {
  'to choose': opened(dialogs => dialogs.showActionSheet('More', actions)),
  'to choose from many': opened(dialogs =>
    dialogs.showChoice(
      'How many?',
      [...Array(12).keys()].map(n => ({ label: `Number ${n}`, value: n })),
      3,
    ),
  ),
  'to confirm': opened(dialogs =>
    dialogs.showConfirmDialog({
      title: 'Удалить аккаунт навсегда?',
      message:
        'Публикации, истории, подписки и уведомления удалятся, и вернуть их будет нельзя. Ваши сообщения останутся у собеседников.',
      confirm: 'Удалить навсегда',
    }),
  ),
  'to confirm, harmless': opened(dialogs =>
    dialogs.showConfirmDialog({ title: 'Buy it for 120 coins?', confirm: 'Buy', destructive: false }),
  ),
  'with a heading': opened(dialogs =>
    dialogs.showAppSheet(close => (
      <>
        <AppSheetHeader title="Tag people" actionLabel="Done" onAction={close} />
        <p style={{ padding: 20 }}>The content of the sheet.</p>
      </>
    )),
  ),
} satisfies Gallery
