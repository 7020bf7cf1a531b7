/*
 * Keeps its children in a bar and, while the watched list of prompts has entries, draws the
 * separately loaded banners beneath it. An empty list leaves the data attribute off, as undefined
 * isn't rendered.
 */
import type { ReactNode } from 'react'
import { late } from '@/app/widgets/late/late'
import { useWatch } from '@/platform/container/react'
import styles from './app_update_prompts.module.css'
import { updatePromptsProvider } from './update_prompts'

const Banners = late(
  () => import('./update_banners'),
  () => null,
)

/** Draws the prompts about updates below the tab bar. */
export function AppUpdatePrompts({ children }: { children: ReactNode }) {
  const prompts = useWatch(updatePromptsProvider)
  return (
    <>
      <div className={styles.bar} data-has-prompts={prompts.length > 0 || undefined}>
        {children}
      </div>
      {prompts.length > 0 && <Banners prompts={prompts} />}
    </>
  )
}
