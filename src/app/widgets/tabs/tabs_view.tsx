import { Tabs } from '@base-ui/react/tabs'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { followSwipe } from '@/platform/navigation/swipe'
import styles from './tabs.module.css'

interface TabsViewProps {
  tabs: readonly { label: string; content: ReactNode }[]
  /** The one that shows first. */
  initial?: number
}

/** Contents side by side, under their names; a finger that moves sideways changes them too. */
export function TabsView({ tabs, initial = 0 }: TabsViewProps) {
  const [chosen, choose] = useState(initial)
  // What nobody has looked at needs not load; what was looked at stays as it was.
  const [seen, see] = useState([initial])
  if (!seen.includes(chosen)) see([...seen, chosen])

  const body = useRef<HTMLDivElement>(null)
  const step = useEffectEvent((by: number) => tabs[chosen + by] && choose(chosen + by))
  useEffect(
    () => followSwipe(body.current!, { end: direction => direction && step(direction === 'left' ? 1 : -1) }),
    [],
  )

  const names = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // `scrollIntoView` would also pull in a page that is still on its way.
    const { children, clientWidth } = names.current!
    const { offsetLeft, offsetWidth } = children[chosen] as HTMLElement
    names.current!.scrollLeft = offsetLeft - (clientWidth - offsetWidth) / 2
  }, [chosen])
  return (
    <Tabs.Root className={styles.view} value={chosen} onValueChange={choose}>
      <Tabs.List ref={names} className={styles.list}>
        {tabs.map(({ label }, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a tab is its place
          <Tabs.Tab key={i} value={i} className={styles.tab}>
            {label}
          </Tabs.Tab>
        ))}
        <Tabs.Indicator className={styles.mark} />
      </Tabs.List>
      <div ref={body} className={styles.body}>
        {tabs.map(({ content }, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a tab is its place
          <Tabs.Panel key={i} value={i} keepMounted className={styles.panel} tabIndex={-1}>
            {seen.includes(i) && content}
          </Tabs.Panel>
        ))}
      </div>
    </Tabs.Root>
  )
}
