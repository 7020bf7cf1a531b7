// A page with a long list, whose service does what the test says: for the checks of app/widgets/paged.
import '@/app/theme/theme.css'
import { createRef } from 'react'
import { createRoot } from 'react-dom/client'
import { PagedView, type PagedViewHandle } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { appLocaleProvider } from '@/core/l10n/localizations'
import { ApiException } from '@/core/network/api_exception'
import { PagedController } from '@/core/paging/paged_controller'
import { controllerProvider, createScope, override } from '@/platform/container/container'
import { ScopeProvider, useOperations, useWatch } from '@/platform/container/react'
import { Navigator } from '@/platform/navigation/navigator'
import { route } from '@/platform/navigation/page'
import { Sheet } from '@/platform/navigation/sheet'
import { Stack } from '@/platform/navigation/stack'

const service = {
  /** The rows, by number. */
  rows: Array.from({ length: 400 }, (_, i) => i),
  /** What the next requests meet. */
  status: 200,
  requests: [] as string[],
}

const listProvider = controllerProvider(
  'list',
  () =>
    new PagedController({
      fetchPage: async (cursor = '0') => {
        service.requests.push(cursor)
        if (service.status !== 200) throw new ApiException({ statusCode: service.status })
        const end = Number(cursor) + 20
        const items = service.rows.slice(Number(cursor), end)
        return end < service.rows.length ? { items, nextCursor: String(end) } : { items }
      },
      keyOf: String,
    }),
)

const row = (n: number) => (
  <button type="button" style={{ display: 'block', height: 60 + ((n * 97) % 300) }}>
    Row {n}
  </button>
)

const view = createRef<PagedViewHandle>()

function List() {
  return (
    <PagedView
      ref={view}
      state={useWatch(listProvider)}
      controller={useOperations(listProvider)}
      row={row}
      header={<h1>Rows</h1>}
      empty={<EmptyHint text="No rows" />}
    />
  )
}

const ListInSheet = () => (
  <Sheet>
    <div style={{ height: 500 }}>
      <List />
    </div>
  </Sheet>
)

const nav = new Navigator({
  routes: [
    route('/', () => <List />),
    route('/other', () => 'Another page'),
    route('/sheet', () => <ListInSheet />, { kind: 'sheet' }),
  ],
  notFound: () => 'Nothing here',
  redirect: () => undefined,
})
const scope = createScope({ overrides: [override(appLocaleProvider, () => 'en')] })
const list = scope.read(listProvider.controller)

declare global {
  interface Window {
    lists: { nav: Navigator; service: typeof service; list: typeof list; view: typeof view }
  }
}

window.lists = { nav, service, list, view }
createRoot(document.getElementById('root')!).render(
  <ScopeProvider scope={scope}>
    <Stack nav={nav} />
  </ScopeProvider>,
)
