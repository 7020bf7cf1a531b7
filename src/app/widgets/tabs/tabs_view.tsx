import { Tabs } from '@base-ui/react/tabs'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { followSwipe } from '@/platform/navigation/swipe'
import styles from './tabs.module.css'

interface TabsViewProps {
  /** `name` stays the same, whatever the label says, and whichever other tabs come and go. */
  tabs: readonly { name: string; label: string; content: ReactNode }[]
  /** The name of the tab that shows first. */
  initial?: string
}

/** Contents side by side, under their names; a finger that moves sideways changes them too. */
export function TabsView({ tabs, initial }: TabsViewProps) {
  const [wanted, choose] = useState(initial)
  const place = Math.max(
    0,
    tabs.findIndex(({ name }) => name === wanted),
  )
  const chosen = tabs[place]!.name
  // The content of a tab loads when it is first looked at, and then stays as it was.
  const [seen, see] = useState([chosen])
  if (!seen.includes(chosen)) see([...seen, chosen])

  const body = useRef<HTMLDivElement>(null)
  const step = useEffectEvent((by: number) => {
    const next = tabs[place + by]
    if (next) choose(next.name)
  })
  useEffect(
    () => followSwipe(body.current!, { end: direction => direction && step(direction === 'left' ? 1 : -1) }),
    [],
  )

  const names = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // `scrollIntoView` would also pull in a page that is still on its way.
    const { children, clientWidth } = names.current!
    const { offsetLeft, offsetWidth } = children[place] as HTMLElement
    names.current!.scrollLeft = offsetLeft - (clientWidth - offsetWidth) / 2
  }, [place])
  return (
    <Tabs.Root className={styles.view} value={chosen} onValueChange={choose}>
      <Tabs.List ref={names} className={styles.list}>
        {tabs.map(({ name, label }) => (
          <Tabs.Tab key={name} value={name} className={styles.tab}>
            {label}
          </Tabs.Tab>
        ))}
        <Tabs.Indicator className={styles.mark} />
      </Tabs.List>
      <div ref={body} className={styles.body}>
        {tabs.map(({ name, content }) => (
          <Tabs.Panel key={name} value={name} keepMounted className={styles.panel} tabIndex={-1}>
            {seen.includes(name) && content}
          </Tabs.Panel>
        ))}
      </div>
    </Tabs.Root>
  )
}
