import { Flag } from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import type { Reported } from '../domain/report'
import { reportOf } from './report_of'

const reportTexts = texts({ en: { report: 'Report' }, ru: { report: 'Пожаловаться' } })

/** The entry for a menu of what one can do with a thing of somebody else. */
export function useReport() {
  const t = useTexts(reportTexts)
  const { nav } = usePage()
  return (reported: Reported) => ({
    icon: Flag,
    label: t.report,
    value: () => void nav.push(reportOf(reported)),
  })
}
