/*
 * Lists the licence texts from the virtual:licences module, each in a native details element that
 * folds without any state here. The components string is the key, so it has to differ between
 * entries.
 */
import licences from 'virtual:licences'
import { ChevronDown } from 'lucide-react'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import styles from './licences_screen.module.css'

export default function LicencesScreen() {
  return (
    <>
      <TopBar />
      <ScrollBody>
        {licences.map(({ components, text }) => (
          <details key={components} className={styles.licence}>
            <summary>
              {components}
              <ChevronDown aria-hidden="true" />
            </summary>
            <p lang="en">{text}</p>
          </details>
        ))}
      </ScrollBody>
    </>
  )
}
