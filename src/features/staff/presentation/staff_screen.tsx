/*
 * Shows the staff area as a row of tabs and leaves out those for which the viewer lacks the right.
 * The tabs stand in one fixed list. Each render filters it by the watched permissions and adds the
 * labels in the current language, so a change in either shows without further work.
 */
import type { ReactNode } from 'react'
import { TabsView } from '@/app/widgets/tabs/tabs_view'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { myPermissionsProvider, type Permission } from '@/core/auth/permissions'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { CaseQueueTab } from './cases/case_queue_tab'
import { EscalationsTab } from './cases/escalations_tab'
import { CommonAllowanceTab } from './invitations/invitation_allowances'
import { AuditTab } from './log/audit_tab'
import { PeopleTab } from './members/people_tab'

const staffTexts = texts({
  en: {
    queue: 'Queue',
    escalations: 'Escalations',
    people: 'People',
    invitations: 'Invitations',
    log: 'Log',
  },
  ru: {
    queue: 'Очередь',
    escalations: 'Эскалации',
    people: 'Люди',
    invitations: 'Приглашения',
    log: 'Журнал',
  },
})

interface StaffTab {
  /**
   * Also the key of the label, so a tab without a text doesn't compile.
   */
  readonly name: keyof typeof staffTexts.en
  readonly content: ReactNode
  /** The right that a member of the staff needs to see the tab. */
  readonly right?: Permission
}

/**
 * The elements are made once, when the module loads. That alone renders nothing: a tab that is
 * filtered out never mounts, and so asks the service for nothing.
 */
const staffTabs: readonly StaffTab[] = [
  { name: 'queue', content: <CaseQueueTab /> },
  { name: 'escalations', content: <EscalationsTab /> },
  { name: 'people', content: <PeopleTab /> },
  { name: 'invitations', content: <CommonAllowanceTab />, right: 'platformSettings' },
  { name: 'log', content: <AuditTab />, right: 'auditRead' },
]

/** Where staff find what is to be decided, and about whom. */
export default function StaffScreen() {
  const t = useTexts(staffTexts)
  const permissions = useWatch(myPermissionsProvider)
  // A tab without a right is always kept. Somebody with `auditRead` but not `platformSettings`
  // gets queue, escalations, people and log.
  const tabs = staffTabs.filter(({ right }) => !right || permissions.has(right))
  return (
    <>
      <TopBar />
      <TabsView tabs={tabs.map(({ name, content }) => ({ name, label: t[name], content }))} />
    </>
  )
}
