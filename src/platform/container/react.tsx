import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import type { Controller, ControllerProvider, Provider, Scope } from './container'
import { sameMembers } from './same_members'

const ScopeContext = createContext<Scope | undefined>(undefined)

export function ScopeProvider({ scope, children }: { scope: Scope; children: ReactNode }) {
  return <ScopeContext value={scope}>{children}</ScopeContext>
}

/** Never changes, so that nothing is drawn again when a page is covered. */
const SeenContext = createContext<(() => boolean) | undefined>(undefined)

interface SeenProps {
  /** Whether the views inside can be seen. What only unseen ones show need not be kept up to date. */
  when: boolean
  children: ReactNode
}

export function Seen({ when, children }: SeenProps) {
  const scope = useContext(ScopeContext)
  const isOuterSeen = useContext(SeenContext)
  const now = useRef(when)
  const [isSeen] = useState(() => () => now.current && (isOuterSeen?.() ?? true))
  useLayoutEffect(() => {
    now.current = when
    if (when) scope?.lookAround()
  }, [when, scope])
  return <SeenContext value={isSeen}>{children}</SeenContext>
}

export function useScope(): Scope {
  const scope = useContext(ScopeContext)
  if (!scope) throw new Error('There is no <ScopeProvider> around this view')
  return scope
}

/** The value of a provider, or the selected piece of it. The view is drawn again only when that changes. */
export function useWatch<T>(provider: Provider<T>): T
export function useWatch<T, P>(provider: Provider<T>, select: (value: T) => P): P
export function useWatch<T, P = T>(provider: Provider<T>, select?: (value: T) => P): P {
  const scope = useScope()
  const isSeen = useContext(SeenContext)
  const subscribe = useCallback(
    (told: () => void) => scope.subscribe(provider, told, isSeen),
    [scope, provider, isSeen],
  )
  const look = useMemo(() => {
    if (!select) return () => scope.read(provider) as unknown as P
    // React looks often, and takes another object for a change: so the same piece is given again.
    let last: { value: T; piece: P } | undefined
    return () => {
      const value = scope.read(provider)
      if (!last || !Object.is(last.value, value)) {
        const piece = select(value)
        last = { value, piece: last && sameMembers(last.piece, piece) ? last.piece : piece }
      }
      return last.piece
    }
  }, [scope, provider, select])
  return useSyncExternalStore(subscribe, look)
}

/** The operations of a controller. The view is drawn again only when another controller takes over. */
export function useOperations<C extends Controller<unknown>>(provider: ControllerProvider<C>): C {
  return useWatch(provider.controller)
}
