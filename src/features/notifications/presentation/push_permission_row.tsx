/*
 * Shows what the phone allows in the way of notifications, and offers the question or some advice.
 * PushPermissionRow takes the permission and the action from the registration controller; the view
 * gets both as props, so it can be drawn with any permission. An answer changes the controller's
 * state, which draws the row anew.
 */
import { Smartphone } from 'lucide-react'
import { useId } from 'react'
import { Row } from '@/app/widgets/rows/row'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import type { PushPermission } from '@/platform/worker/push_subscription'
import { pushRegistrationProvider } from './push_registration'

const rowTexts = texts({
  en: {
    title: 'Notifications on this phone',
    unasked: 'Get notified about messages and calls while Tavo is closed',
    denied: 'Allow them in your browser or phone settings',
    install: 'First add Tavo to the Home Screen: tap “Share”, then “Add to Home Screen”',
    never: "This browser can't show them. Try another one, or a regular window instead of a private one",
  },
  ru: {
    title: 'Уведомления на телефоне',
    unasked: 'Узнавайте о сообщениях и звонках, когда Tavo закрыта',
    denied: 'Разрешите их в настройках браузера или телефона',
    install: 'Сначала добавьте Tavo на экран «Домой»: нажмите «Поделиться», затем «На экран „Домой“»',
    never: 'Этот браузер их не показывает. Попробуйте другой или обычное окно вместо приватного',
  },
})

/** A row that is there as long as the phone shows no notifications, and says what helps. */
export function PushPermissionRow() {
  const { ask } = useOperations(pushRegistrationProvider)
  return <PushPermissionRowView permission={useWatch(pushRegistrationProvider)} ask={ask} />
}

interface PushPermissionRowViewProps {
  permission: PushPermission
  ask: () => Promise<void>
}

export function PushPermissionRowView({ permission, ask }: PushPermissionRowViewProps) {
  const id = useId()
  const t = useTexts(rowTexts)
  if (permission === 'granted') return null
  // With granted gone, the permission is itself the key of the subtitle: unasked, denied, install
  // and never each need a text above.
  const row = { title: t.title, subtitle: t[permission], icon: <Smartphone aria-hidden="true" /> }
  // Asking helps only when nobody has asked yet. The other cases get a plain row whose subtitle
  // says what to do. The switch below is fixed at off: once the permission is granted, the whole
  // row disappears.
  if (permission !== 'unasked')
    return (
      <Row {...row} id={id}>
        {t.title}
      </Row>
    )
  // The member may never answer the browser's question: the switch does not wait for it.
  return <AppSwitchListTile {...row} value={false} onChanged={() => void ask()} />
}
