import { useEffect, useEffectEvent } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import styles from './media_export_progress.module.css'

const progressTexts = texts({
  en: { saving: 'Saving…', cancel: 'Cancel' },
  ru: { saving: 'Сохраняем…', cancel: 'Отмена' },
})

interface MediaExportProgressProps {
  /** Closes the dialog, however it ends. */
  exporting: Promise<unknown>
  /** From 0 to 1, once it is known. */
  progress?: number | undefined
}

/** Over the editor while the result is made. Who closes it changes their mind. */
export function MediaExportProgress({ exporting, progress }: MediaExportProgressProps) {
  const t = useTexts(progressTexts)
  const { nav, page } = usePage()
  const close = useEffectEvent(() => nav.close(page))
  useEffect(() => {
    exporting.then(close, close)
  }, [exporting])
  return (
    <div className={styles.shade}>
      <div className={styles.dialog} role="alertdialog" aria-modal aria-labelledby={page.titleId}>
        <p>
          <Spinner size={24} stroke={2} />
          <span id={page.titleId}>{t.saving}</span>
          {progress !== undefined && <output>{Math.round(progress * 100)}%</output>}
        </p>
        <Button kind="outlined" onClick={() => nav.close(page)}>
          {t.cancel}
        </Button>
      </div>
    </div>
  )
}
