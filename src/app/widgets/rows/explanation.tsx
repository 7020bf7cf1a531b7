/*
 * Puts an info button beside a setting's name, which opens a sheet with that name as heading and
 * the explanation below. SettingTitle draws name and button together; Explanation is the button
 * alone, for places that draw the name themselves.
 */
import { Info } from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import { IconButton } from '../button/icon_button'
import { SheetPage } from '../dialogs/sheet_page'
import styles from './rows.module.css'

const explanationTexts = texts({
  en: { about: (title: string) => `About “${title}”` },
  ru: { about: title => `О настройке «${title}»` },
})

/** The name of a setting, with a button that explains it: for a bar or a heading. Rows bring their own. */
export function SettingTitle({ title, explanation }: { title: string; explanation: string }) {
  return (
    <span className={styles.title}>
      <span>{title}</span>
      <Explanation title={title} text={explanation} />
    </span>
  )
}

export function Explanation({ title, text }: { title: string; text: string }) {
  // The title goes into the button's label too, so that several info buttons on one page can be
  // told apart by a screen reader.
  const t = useTexts(explanationTexts)
  const { nav, page } = usePage()
  const open = () =>
    nav.open(
      'sheet',
      sheet => (
        <SheetPage>
          <div className={styles.explanation}>
            <h2 id={sheet.titleId}>{title}</h2>
            <p>{text}</p>
          </div>
        </SheetPage>
      ),
      page,
    )
  return (
    <span className={styles.info}>
      <IconButton label={t.about(title)} icon={Info} size={18} onClick={open} />
    </span>
  )
}
