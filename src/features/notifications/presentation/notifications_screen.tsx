import { ChevronRight, UserRoundPlus } from 'lucide-react'
import { ListRow } from '@/app/widgets/rows/list_row'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { requestsLocation } from '@/features/people/people_locations'
import { followRequestCountProvider } from '@/features/people/presentation/follow_request_count'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'

const notificationTexts = texts({
  en: { requests: 'Requests' },
  ru: { requests: 'Заявки' },
})

export default function NotificationsScreen() {
  return (
    <>
      <TopBar />
      <RequestsEntry count={useWatch(followRequestCountProvider).value ?? 0} />
    </>
  )
}

export function RequestsEntry({ count }: { count: number }) {
  const t = useTexts(notificationTexts)
  const counted = useTexts(countedTexts)
  const { nav } = usePage()
  if (count === 0) return null
  return (
    <ListRow
      icon={<UserRoundPlus aria-hidden="true" />}
      title={t.requests}
      subtitle={counted.followRequests(count)}
      trailing={<ChevronRight aria-hidden="true" />}
      onClick={() => nav.push(requestsLocation())}
    />
  )
}
