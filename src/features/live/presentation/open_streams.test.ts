import { expect, test } from 'vitest'
import { MemorySecrets } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { Page } from '@/platform/navigation/page'
import { openStreamsProvider } from './open_streams'

const own = undefined
const page = () => new Page({ path: '', build: () => null })

/** What goes on then, the small windows in brackets. */
const shown = (open: ReturnType<typeof phone>) =>
  open.state.map(each => {
    const name = each.streamId ?? 'own'
    return each.page ? name : `(${name})`
  })

function phone() {
  const { scope } = startPhone(new MemorySecrets())
  scope.listen(openStreamsProvider, () => {})
  return scope.read(openStreamsProvider.controller)
}

type Open = ReturnType<typeof phone>

test.each<[string, (open: Open) => void, string[]]>([
  ['a stream above another', open => ['a', 'b'].forEach(id => void open.show(id, page())), ['b']],
  [
    'the lower one again',
    open => {
      const [lower, upper] = [page(), page()]
      open.show('a', lower)
      open.show('b', upper)
      open.show('a', lower)
      open.close('b', upper)
    },
    ['a'],
  ],
  [
    'one that was made small and opened again before its first screen was gone',
    open => {
      const first = page()
      open.show('a', first)
      open.minimise('a')
      open.show('a', page())
      open.close('a', first)
    },
    ['a'],
  ],
  [
    'another one beside the own',
    open => {
      open.show(own, page())
      open.minimise(own)
      open.show('a', page())
      open.minimise('a')
    },
    ['(own)', '(a)'],
  ],
  [
    'the own one after another',
    open => {
      open.show('a', page())
      open.minimise('a')
      open.show(own, page())
    },
    ['own'],
  ],
])('whoever opens %s', (_, act, expected) => {
  const open = phone()
  act(open)
  expect(shown(open)).toEqual(expected)
})
