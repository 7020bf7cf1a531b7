import licencesOfPackages from 'virtual:licences'
import { ChevronDown } from 'lucide-react'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import styles from './licences_screen.module.css'
import { settingsTexts } from './settings_texts'

/** Of what no package brings, such as data: lies beside it, and says in its first line what it is about. */
const licencesOfFiles = import.meta.glob<string>('/src/**/*.licence.txt', {
  query: '?raw',
  import: 'default',
  eager: true,
})

const licences = [
  ...Object.values(licencesOfFiles).map(file => {
    const [components = '', ...text] = file.split('\n')
    return { components, text: text.join('\n').trim() }
  }),
  ...licencesOfPackages,
]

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
