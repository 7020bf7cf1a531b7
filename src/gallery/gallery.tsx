import '../app/theme/theme.css'
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { serverConfigParts } from '../app/server_config_parts'
import { appConfigProvider } from '../core/config/app_config'
import { serverConfigPartsProvider, serverConfigProvider } from '../core/config/server_config'
import { appLocaleProvider } from '../core/l10n/localizations'
import { createScope, override } from '../platform/container/container'
import { ScopeProvider } from '../platform/container/react'
import { Apart } from '../platform/navigation/apart'
import styles from './gallery.module.css'

/** The states of a view by name, drawn from plain values: the default export of a file "….gallery.tsx". */
export type Gallery = Readonly<Record<string, ReactNode>>

const files = import.meta.glob<Gallery>('../**/*.gallery.tsx', { import: 'default', eager: true })
const galleries = Object.entries(files).map(([file, states]) => ({
  file,
  name: /([^/]+)\.gallery/.exec(file)![1]!,
  states,
}))

// Screenshots ask for one group: /gallery.html?only=states&locale=ru
const asked = new URLSearchParams(location.search)
const only = asked.get('only')
const locale = asked.get('locale') === 'ru' ? 'ru' : 'en'

const scope = createScope({
  overrides: [
    override(appConfigProvider, () => ({ apiBase: location.origin })),
    override(serverConfigPartsProvider, () => serverConfigParts),
    override(appLocaleProvider, () => locale),
  ],
})

// Keeps the service's rules loaded: views may need them when something is tapped.
scope.listen(serverConfigProvider, () => {})

// Views that take the focus as they are drawn would scroll the page: it stays at its top until the first touch.
let isHeld = true
for (const touch of ['wheel', 'pointerdown', 'keydown'])
  addEventListener(touch, () => {
    isHeld = false
  })

createRoot(document.getElementById('root')!).render(
  <ScopeProvider scope={scope}>
    <div className={styles.gallery} onScroll={({ currentTarget }) => isHeld && currentTarget.scrollTo(0, 0)}>
      <nav className={styles.menu}>
        <a href="?">all</a>
        {galleries.map(({ file, name }) => (
          <a key={file} href={`?only=${name}&locale=${locale}`}>
            {name}
          </a>
        ))}
        <a href={`?only=${only ?? ''}&locale=${locale === 'ru' ? 'en' : 'ru'}`}>
          {locale === 'ru' ? 'English' : 'Русский'}
        </a>
      </nav>
      {galleries
        .filter(({ name }) => !only || name === only)
        .map(({ file, name, states }) => (
          <section key={file}>
            <h2>{name}</h2>
            <div className={styles.states}>
              {Object.entries(states).map(([state, view]) => (
                <figure key={state}>
                  <figcaption>{state}</figcaption>
                  <div className={styles.frame}>
                    <Apart broken={error => <pre>{String(error)}</pre>}>{view}</Apart>
                  </div>
                </figure>
              ))}
            </div>
          </section>
        ))}
    </div>
  </ScopeProvider>,
)
