/*
 * Draws one paged list in its different states without a network. Each example hands a fixed state
 * to the same view, and the shared controller has nothing to load, so a picture stays as it was
 * set up.
 */
import { ApiException } from '@/core/network/api_exception'
import type { Paged } from '@/core/network/page'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import type { Loaded } from '@/platform/container/container'
import { SectionTitle } from '../rows/section_title'
import { EmptyHint } from '../states/states'
import { PagedView } from './paged_view'

/**
 * `keyOf` returns the name itself, so no name may appear here twice.
 */
const names = ['Anna Berzina', 'Boris Kalnins', 'Clara Ozola', 'Dina Liepa', 'Emils Vitols', 'Fanny Krumina']
/**
 * A promise that never settles: whoever awaits it goes on waiting, and neither success nor failure
 * follows.
 */
const never = () => new Promise<void>(() => {})
const controller = {
  keyOf: (name: string) => name,
  loadMore: never,
  look: () => {},
  readSince: () => {},
  refresh: never,
  retry: never,
  retryMore: never,
}

const list = (state: Loaded<Paged<string>>, header?: string) => (
  <Phone height={480}>
    <PagedView
      state={state}
      controller={controller}
      row={name => <p style={{ padding: 16 }}>{name}</p>}
      empty={<EmptyHint text="Nobody has joined with your invitation yet" />}
      header={header && <SectionTitle text={header} />}
    />
  </Phone>
)

const noAnswer = new ApiException({})

/**
 * A `nextCursor` stands for further pages: without one the list is complete, and with
 * `loadMoreError` beside it the rows stay while only the next page has failed.
 */
export default {
  'first page loads': list({ busy: true }),
  'first page failed': list({ error: noAnswer, busy: false }, 'Joined'),
  empty: list({ value: { items: [] }, busy: false }, 'Joined'),
  complete: list({ value: { items: names }, busy: false }, 'Joined'),
  'more loads': list({ value: { items: names, nextCursor: 'next' }, busy: false }),
  'more failed': list({
    value: { items: names, nextCursor: 'next', loadMoreError: noAnswer },
    busy: false,
  }),
} satisfies Gallery
