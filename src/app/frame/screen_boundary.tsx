import { Component, type ReactNode } from 'react'
import { ApiException } from '@/core/network/api_exception'
import { useWatch } from '@/platform/container/react'
import { updatesProvider } from '@/platform/updates'
import { ErrorRetry } from '../widgets/states/states'
import { TopBar } from '../widgets/top_bar/top_bar'

/** Leaves the other pages alone when one breaks, or could not be loaded. */
export class ScreenBoundary extends Component<{ children: ReactNode }, { failure?: { error: unknown } }> {
  override state: { failure?: { error: unknown } } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } }
  }

  override render() {
    const { failure } = this.state
    return failure ? <BrokenScreen error={failure.error} /> : this.props.children
  }
}

function BrokenScreen({ error }: { error: unknown }) {
  const updates = useWatch(updatesProvider)
  const restart = () =>
    updates.restart().catch(failure => {
      throw ApiException.ofFailure(failure)
    })
  return (
    <>
      <TopBar />
      {/* The stack of pages outlives a restart. A file that could not be loaded is not asked for again without one. */}
      <ErrorRetry error={error} onRetry={restart} />
    </>
  )
}
