/*
 * Gives the stream's menu its entry for the canvas editor, and keeps the shared editing flag true
 * while that editor is open.
 */
import { Layers } from 'lucide-react'
import { useEffect } from 'react'
import { lateScreen } from '@/app/widgets/screen/screen'
import { useTexts } from '@/core/l10n/react'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { canvasRightsProvider } from './canvas_changes'
import { canvasTexts } from './canvas_texts'
import { canvasEditingProvider } from './live_canvas'

const CanvasEditor = lateScreen(() => import('./canvas_editor'), { isRare: true })

/** In the menu of a stream, for whoever may change something on its picture. */
export function useCanvasEntries(streamId: string) {
  const t = useTexts(canvasTexts)
  const { nav } = usePage()
  const { mayWrite, keepsOrder } = useWatch(canvasRightsProvider(streamId))
  const editing = useOperations(canvasEditingProvider(streamId))
  // When the screen with the menu goes, the flag falls, and `useEditing` closes the editor.
  useEffect(() => () => editing.set(false), [editing])
  const open = async () => {
    // Must come before the opening: `useEditing` closes any page that finds the flag false.
    editing.set(true)
    await nav.open('popup', () => <CanvasEditor streamId={streamId} />)
    editing.set(false)
  }
  return mayWrite || keepsOrder ? [{ icon: Layers, label: t.layers, value: () => void open() }] : []
}
