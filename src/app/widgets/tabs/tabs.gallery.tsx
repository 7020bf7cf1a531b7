import type { Gallery } from '@/gallery/gallery'
import { TabsView } from './tabs_view'

export default {
  two: (
    <div style={{ display: 'flex', height: 160 }}>
      <TabsView
        tabs={[
          { label: 'Подписчики · 10 тыс.', content: 'The first' },
          { label: 'Подписки · 48', content: 'The second' },
        ]}
      />
    </div>
  ),
  many: (
    <div style={{ display: 'flex', height: 160 }}>
      <TabsView
        initial={3}
        tabs={['Очередь', 'Эскалации', 'Люди', 'Приглашения', 'Журнал'].map(label => ({
          label,
          content: label,
        }))}
      />
    </div>
  ),
} satisfies Gallery
