/*
 * Draws small views with React into a hand-made element and checks how often they are drawn and
 * how long the providers behind them live. Each view pushes what it got into drawn, and each room
 * of the family writes its making and its end into story. A test makes a scope of its own, shows a
 * view in it, then changes controllers inside act, so that React has finished drawing before the
 * lists are compared.
 */
import { act, Component, type ReactNode, StrictMode } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  Controller,
  controllerFamily,
  controllerProvider,
  createScope,
  provider,
  type Scope,
} from './container'
import { ScopeProvider, useOperations, useWatch } from './react'

// The views here draw nothing: what they saw is written down. That needs next to nothing of a document.
const document = { nodeType: 9, activeElement: null, addEventListener() {} }
const element = { nodeType: 1, tagName: 'MAIN', ownerDocument: document, addEventListener() {} }

let root: Root
let drawn: unknown[]

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('document', document)
  // React DOM tests the focused element with instanceof against this class, and instanceof throws
  // when its right side is undefined.
  vi.stubGlobal('window', { HTMLIFrameElement: class {} })
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  drawn = []
  story.length = 0
  root = createRoot(element as unknown as Element, { onCaughtError: () => {} })
})
afterEach(() => {
  // Unmounted first, while the stubbed globals and the fake timers that React and the scope use
  // are still in place.
  act(() => root.unmount())
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const show = (scope: Scope, view: ReactNode) =>
  act(() => root.render(<ScopeProvider scope={scope}>{view}</ScopeProvider>))

class Room extends Controller<{ title: string; guests: number }> {
  /**
   * An arrow function in a field, so each Room has its own enter: a test can tell two controllers
   * apart by it.
   */
  enter = () => {
    this.state = { ...this.state, guests: this.state.guests + 1 }
  }
  rename(title: string) {
    this.state = { ...this.state, title }
  }
}

const lobby = controllerProvider('lobby', () => new Room({ title: 'lobby', guests: 0 }))

const story: string[] = []
const room = controllerFamily('room', (ref, { id }: { id: string }) => {
  // Only a new title makes the room anew; guests who enter the lobby leave the room and its own
  // count as they are.
  ref.watch(lobby, ({ title }) => title)
  story.push(`${id} made`)
  ref.onDispose(() => story.push(`${id} ended`))
  return new Room({ title: id, guests: 0 })
})

const full = provider('full', ref => {
  const { guests } = ref.watch(lobby)
  if (guests === 1) throw new Error('full')
  return guests
})

function Title() {
  drawn.push(useWatch(lobby, ({ title }) => ({ title })))
  return null
}

function Guests({ id }: { id: string }) {
  drawn.push(useWatch(room({ id })).guests)
  return null
}

function Door({ id }: { id: string }) {
  drawn.push(useOperations(room({ id })).enter)
  return null
}

function Full() {
  drawn.push(useWatch(full))
  return null
}

class Boundary extends Component<{ children: ReactNode }> {
  override state: { error?: Error } = {}
  static getDerivedStateFromError = (error: Error) => ({ error })
  override render() {
    if (!this.state.error) return this.props.children
    drawn.push(this.state.error.message)
    return null
  }
}

test('a view is drawn again only for the piece that it shows', () => {
  const scope = createScope()
  show(scope, <Title />)
  act(() => scope.read(lobby.controller).enter())
  act(() => scope.read(lobby.controller).rename('hall'))
  expect(drawn).toEqual([{ title: 'lobby' }, { title: 'hall' }])
})

test('a member of a family lives as long as its view, also when React tries the view twice', () => {
  const scope = createScope()
  const view = (id: string) => (
    <StrictMode>
      <Guests id={id} />
    </StrictMode>
  )
  show(scope, view('attic'))
  act(() => scope.read(room({ id: 'attic' }).controller).enter())
  vi.advanceTimersByTime(10_000)
  expect(drawn.at(-1)).toBe(1)
  // StrictMode subscribes, leaves and subscribes again. Leaving grants 2 moments of 50 ms, and by
  // the first of them the view is back, so nothing ends.
  expect(story).toEqual(['attic made'])

  show(scope, view('cellar'))
  vi.advanceTimersByTime(10_000)
  expect(drawn.at(-1)).toBe(0)
  // The new room is made while drawing; the old one ends only some 100 ms after its view has left.
  expect(story).toEqual(['attic made', 'cellar made', 'attic ended'])
})

test('operations are drawn once, until another controller takes over', () => {
  const scope = createScope()
  show(scope, <Door id="attic" />)
  const first = scope.read(room({ id: 'attic' }).controller)
  act(() => first.enter())
  expect(drawn).toEqual([first.enter])
  act(() => scope.read(lobby.controller).rename('hall'))
  expect(drawn).toEqual([first.enter, scope.read(room({ id: 'attic' }).controller).enter])
  expect(drawn[1]).not.toBe(first.enter)
})

test('a failure goes to the nearest boundary, and a new attempt shows the view', () => {
  const scope = createScope({ observer: () => {} })
  // The boundary keeps its error once it has one, so another key is needed to put a new boundary
  // in its place.
  const view = (attempt: number) => (
    <Boundary key={attempt}>
      <Full />
    </Boundary>
  )
  show(scope, view(1))
  act(() => scope.read(lobby.controller).enter())
  expect([drawn[0], drawn.at(-1)]).toEqual([0, 'full'])
  act(() => scope.read(lobby.controller).enter())
  show(scope, view(2))
  expect(drawn.at(-1)).toBe(2)
})
