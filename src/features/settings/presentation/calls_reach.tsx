import { Phone } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { ListRow } from '@/app/widgets/rows/list_row'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { notificationSettingsLocation } from '@/features/notifications/notifications_locations'
import { pushRegistrationProvider } from '@/features/notifications/presentation/push_registration'
import { provider } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'

const reachTexts = texts({
  en: {
    silent: {
      title: 'Calls do not ring',
      explanation: "The app's notifications are off: with the app closed, a call will not come through.",
    },
    allow: 'Allow',
  },
  ru: {
    silent: {
      title: 'Звонки не звонят',
      explanation: 'Уведомления приложения выключены: когда оно закрыто, звонок не придёт.',
    },
    allow: 'Разрешить',
  },
})

/** Whether a call reaches the member while the app is closed. */
export const callsReachProvider = provider('callsReach', ref =>
  ref.watch(pushRegistrationProvider) === 'granted' ? 'rings' : 'silent',
)

/** A warning among the settings, while there is reason for one. */
export function CallsReach() {
  const t = useTexts(reachTexts)
  const { nav } = usePage()
  const { ask } = useOperations(pushRegistrationProvider)
  const isUnasked = useWatch(pushRegistrationProvider) === 'unasked'
  if (useWatch(callsReachProvider) === 'rings') return null
  // The member may never answer the browser's question. Where it asks nothing, the other page tells what helps.
  const fix = () => void (isUnasked ? ask() : nav.push(notificationSettingsLocation()))
  return (
    <ListRow
      {...t.silent}
      icon={<Phone color="var(--red)" aria-hidden="true" />}
      trailing={
        <Button kind="text" compact onClick={fix}>
          {t.allow}
        </Button>
      }
    />
  )
}
