/*
 * Draws the row of buttons above an editor or one of its tools and keeps no history of its own:
 * undo, redo and done arrive as callbacks. Only leaving is handled here, by dismissing the page
 * that the bar stands in. That is the same call in both cases, so isOfTool changes just the icon
 * and label of the first button.
 */
import { Redo2, Undo2 } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { BackIcon, CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import styles from './editor_bar.module.css'

const barTexts = texts({
  en: { cancel: 'Cancel', back: 'Back', undo: 'Undo', redo: 'Redo', done: 'Done' },
  ru: { cancel: 'Отмена', back: 'Назад', undo: 'Отменить', redo: 'Повторить', done: 'Готово' },
})

interface EditorBarProps {
  /** The bar belongs to an open tool. */
  isOfTool: boolean
  /**
   * Null disables the button, here as for redo, so the owner passes null once no step is left.
   */
  undo: (() => void) | null
  redo: (() => void) | null
  done: () => unknown
}

/** Above the picture: the way out, the steps back and forth, and "Done". */
export function EditorBar({ isOfTool, undo, redo, done }: EditorBarProps) {
  const t = useTexts(barTexts)
  const { nav, page } = usePage()
  return (
    <header className={styles.bar}>
      <IconButton
        icon={isOfTool ? BackIcon : CloseIcon}
        label={isOfTool ? t.back : t.cancel}
        onClick={() => nav.dismiss(page)}
      />
      <i />
      <IconButton icon={Undo2} label={t.undo} disabled={!undo} onClick={() => undo?.()} />
      <IconButton icon={Redo2} label={t.redo} disabled={!redo} onClick={() => redo?.()} />
      <Button kind="text" onClick={done}>
        {t.done}
      </Button>
    </header>
  )
}
