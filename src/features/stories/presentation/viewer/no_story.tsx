/*
 * Fills the viewer when there is no story to show, always with a way to close it. Given children,
 * it shows them above a text button; otherwise it shows a spinner and a cross.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './no_story.module.css'

const noStoryTexts = texts({
  en: { close: 'Close' },
  ru: { close: 'Закрыть' },
})

interface NoStoryProps {
  /** Why there is no story. Absent while it loads. */
  children?: ReactNode
  onClose: () => void
}

/** Stands in the place of a story. */
export function NoStory({ children, onClose }: NoStoryProps) {
  const t = useTexts(noStoryTexts)
  // Any falsy child means loading: ReelsToCome passes `false` until a load has failed, and the
  // spinner stays.
  return (
    <div className={styles.middle}>
      {children ? (
        <>
          {children}
          <Button kind="text" onClick={onClose}>
            {t.close}
          </Button>
        </>
      ) : (
        <>
          <div className={styles.leave}>
            <IconButton icon={X} label={t.close} onClick={onClose} />
          </div>
          <Spinner size={36} stroke={3} />
        </>
      )}
    </div>
  )
}
