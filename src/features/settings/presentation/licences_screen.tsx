import licences from 'virtual:licences'
import { ChevronDown } from 'lucide-react'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import styles from './licences_screen.module.css'
import { settingsTexts } from './settings_texts'

export default function LicencesScreen() {
  const t = useTexts(settingsTexts)
  return (
    <>
      <TopBar title={t.licences.title} />
      <div className={styles.body}>
        {licences.map(({ components, text }) => (
          <details key={components} className={styles.licence}>
            <summary>
              {components}
              <ChevronDown aria-hidden="true" />
            </summary>
            <p lang="en">{text}</p>
          </details>
        ))}
      </div>
    </>
  )
}
