/*
 * Plays short stories of what the screens of streams report, and checks what the member sees at
 * the end of each. Every story gets a fresh phone, whose helpers turn names into stream ids and
 * pages and hand the calls to the real controller. The outcome is read back from the list of open
 * streams as one string in the order of that list, so the stream in front comes last and an empty
 * list gives an empty string.
 */
import { expect, test } from 'vitest'
import { MemorySecrets } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { Page } from '@/platform/navigation/page'
import { isShown, openStreamsProvider, placeOf, type StreamScreen } from './open_streams'

/** The member's own stream, and those of others. */
type Name = 'own' | 'a' | 'b'
const idOf = (name: Name) => (name === 'own' ? undefined : name)

function phone() {
  const { scope } = startPhone(new MemorySecrets())
  scope.listen(openStreamsProvider, () => {})
  const open = scope.read(openStreamsProvider.controller)
  // Pages are compared by identity, so each screen key keeps one `Page` through the whole story. A
  // second key, such as 'again', makes a second screen of the same stream.
  const pages = new Map<string, Page>()
  /** What the screens of streams say, one after the other: by default, that others watch it, and nothing lies over it. */
  const show = (name: Name, facts: Partial<StreamScreen> = {}, screen: string = name) => {
    const page = pages.get(screen) ?? new Page({ path: '', build: () => null })
    pages.set(screen, page)
    // `facts` are spread last and win over the defaults. A covered screen is not on top unless
    // told otherwise, while `isTop: false` alone stands for a sheet.
    const before = open.show({
      streamId: idOf(name),
      page,
      isTop: !facts.isCovered,
      isOn: true,
      isSent: name === 'own',
      ...facts,
    })
    // Turns the page that was given back into its key. Undefined equals no page in the map, so it
    // stays undefined.
    return [...pages.keys()].find(each => pages.get(each) === before)
  }
  const minimise = (name: Name, screen: string = name) => open.minimise(idOf(name), pages.get(screen)!)
  const close = (name: Name, screen: string = name) => open.close(idOf(name), pages.get(screen))
  /** The small windows in brackets, and what can't be seen in none. */
  const seen = () =>
    open.state.map(stream => {
      const name = stream.streamId ?? 'own'
      const { isMinimised } = placeOf(stream, open.state)
      if (!isShown(stream.streamId, open.state)) return `${name}?`
      return isMinimised ? `(${name})` : name
    })
  return { show, minimise, close, seen }
}

test.each<[string, (opened: ReturnType<typeof phone>) => void, string]>([
  ['a stream above another', ({ show }) => ['a', 'b'].forEach(name => void show(name as Name)), 'b'],
  [
    'the lower one again',
    ({ show, close }) => {
      show('a')
      show('b')
      show('a')
      close('b')
    },
    'a',
  ],
  [
    'one that was made small and opened again before its first screen was gone',
    ({ show, minimise, close }) => {
      show('a')
      minimise('a')
      show('a', {}, 'again')
      // The stream lies on the page 'again' by now, so closing it for its first page removes
      // nothing.
      close('a')
    },
    'a',
  ],
  [
    'the own one again before the screen that they were led away from is gone',
    ({ show, minimise }) => {
      show('own')
      show('own', {}, 'again')
      minimise('own')
    },
    'own',
  ],
  [
    'another one beside the own, which stays in sight',
    ({ show }) => {
      show('own')
      // What this phone sends moves to the small window when it is covered. The stream that
      // follows replaces others, but keeps the own one beside it.
      show('own', { isCovered: true })
      show('a')
    },
    '(own) a',
  ],
  [
    'the own one after another',
    ({ show, minimise }) => {
      show('a')
      minimise('a')
      show('own')
    },
    'own',
  ],
  [
    'only the place where one could begin',
    ({ show, minimise }) => {
      show('a')
      minimise('a')
      // Neither on, sent nor covered, this only closes an own stream on that page. There is none,
      // and the small one stays.
      show('own', { isOn: false, isSent: false })
    },
    '(a)',
  ],
  [
    'one that is over',
    ({ show, minimise }) => {
      show('a')
      minimise('a')
      show('b', { isOn: false })
    },
    '(a)',
  ],
  [
    'a profile over a stream',
    ({ show }) => {
      show('a')
      show('a', { isCovered: true })
    },
    'a?',
  ],
  [
    'a profile over a stream in which they are on air',
    ({ show }) => {
      show('a', { isSent: true })
      show('a', { isSent: true, isCovered: true })
    },
    '(a)',
  ],
  ['the app at a page above a stream', ({ show }) => show('a', { isCovered: true }), ''],
  ['the app at a sheet above a stream', ({ show }) => show('a', { isTop: false }), 'a'],
  [
    'a stream whose page is still coming while the last one says something',
    ({ show }) => {
      show('a', { isSent: true })
      show('b')
      // A screen that is not on top may only update the entry with its own page. `b` has replaced
      // that entry, so nothing changes.
      show('a', { isTop: false })
    },
    'b',
  ],
])('whoever opens %s', (_, act, expected) => {
  const opened = phone()
  act(opened)
  expect(opened.seen().join(' ')).toBe(expected)
})

test('a stream that is opened again from a page above it keeps one screen', () => {
  const { show } = phone()
  expect(show('a')).toBeUndefined()
  expect(show('a', { isCovered: true })).toBeUndefined()
  // Only the first call from the new page gives the old one back. By the second, the stream
  // already has this page.
  expect(show('a', {}, 'again')).toBe('a')
  expect(show('a', {}, 'again')).toBeUndefined()
})
