import type { ComponentType } from 'react'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { composerFamily } from './media_composer'

/** The form begins with what is found in its composer, so it waits until that is known. */
export const composerScreen = (family: ReturnType<typeof composerFamily>, Form: ComponentType) =>
  function ComposerScreen() {
    const { page } = usePage()
    const { isReady, form } = useWatch(family(page.id))
    return isReady ? <Form key={form} /> : <TopBar />
  }
