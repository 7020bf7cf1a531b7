/*
 * Draws the frame around the main pages: the tabs, the prompts for an update and the bar of icons.
 * The chosen tab comes down from Tabs to the bar, and a tap goes back up through choose to the
 * navigator, so the bar keeps no state of its own.
 */
import { CirclePlay, House, type LucideIcon, Radio, Search, UserRound } from 'lucide-react'
import { useLayoutEffect } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { AppUpdatePrompts } from '@/features/app_update/presentation/app_update_prompts'
import { homeTabProvider } from '@/features/home/presentation/home_tab'
import { useWatch } from '@/platform/container/react'
import { Tabs } from '@/platform/navigation/tabs'
import { usePage } from '@/platform/navigation/use_page'
import { readNext } from '../widgets/late/late'
import styles from './app_shell.module.css'

const shellTexts = texts({
  en: { home: 'Home', search: 'Search', reels: 'Reels', live: 'LIVE', profile: 'Profile' },
  ru: { home: 'Главная', search: 'Поиск', reels: 'Ролики', live: 'LIVE', profile: 'Профиль' },
})

/** In the order of the tabs of the route table. */
const tabs: readonly [LucideIcon, keyof typeof shellTexts.en][] = [
  [House, 'home'],
  [Search, 'search'],
  [CirclePlay, 'reels'],
  [Radio, 'live'],
  [UserRound, 'profile'],
]

/** The five tabs and the bar below them. */
export function AppShell() {
  const { nav } = usePage()
  const homeTab = useWatch(homeTabProvider)
  // Before this is painted: some tap at once. What could not be read ahead comes when it is asked for.
  useLayoutEffect(() => void readNext().catch(() => {}), [])
  const choose = (tab: number) => {
    // The present tab has to be read before the switch. From tab 2, a tap on Home just switches;
    // on Home itself it also tells the home tab, which after the switch would happen at each tap
    // on Home.
    if (tab === 0 && nav.tab === 0) homeTab.tell()
    nav.switchTab(tab)
  }
  return (
    <Tabs>
      {chosen => (
        <AppUpdatePrompts>
          <TabBar chosen={chosen} choose={choose} />
        </AppUpdatePrompts>
      )}
    </Tabs>
  )
}

export function TabBar({ chosen, choose }: { chosen: number; choose: (tab: number) => void }) {
  const t = useTexts(shellTexts)
  // A button's place in the list is the number handed to the navigator, so moving an icon changes
  // where it leads.
  return (
    <nav className={styles.bar}>
      {tabs.map(([Icon, name], tab) => (
        <button
          key={name}
          type="button"
          className={styles.tab}
          title={t[name]}
          aria-label={t[name]}
          aria-current={tab === chosen ? 'page' : undefined}
          onClick={() => choose(tab)}
        >
          <Icon size={24} aria-hidden="true" />
        </button>
      ))}
    </nav>
  )
}
