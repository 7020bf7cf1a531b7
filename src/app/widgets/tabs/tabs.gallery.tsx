/*
 * Shows `TabsView` with two tabs and with five.
 */
import type { Gallery } from '@/gallery/gallery'
import { TabsView } from './tabs_view'

/**
 * Without `initial`, `findIndex` gives -1 and the first tab shows. 'Приглашения' is found at index
 * 3, so the strip scrolls towards centring it.
 */
export default {
  two: (
    <div style={{ display: 'flex', height: 160 }}>
      <TabsView
        tabs={[
          { name: 'followers', label: 'Подписчики · 10 тыс.', content: 'The first' },
          { name: 'following', label: 'Подписки · 48', content: 'The second' },
        ]}
      />
    </div>
  ),
  many: (
    <div style={{ display: 'flex', height: 160 }}>
      <TabsView
        initial="Приглашения"
        tabs={['Очередь', 'Эскалации', 'Люди', 'Приглашения', 'Журнал'].map(label => ({
          name: label,
          label,
          content: label,
        }))}
      />
    </div>
  ),
} satisfies Gallery
