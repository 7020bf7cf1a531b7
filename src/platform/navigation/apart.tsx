import { Component, type ReactNode } from 'react'

export type DrawFault = (error: unknown, retry: () => void) => ReactNode

interface ApartProps {
  /** Absent: the fault goes on to whoever is around. */
  broken: DrawFault | undefined
  children: ReactNode
}

/** What breaks inside stays there. That holds for what fails as it ends, too, if this stays longer than it. */
export class Apart extends Component<ApartProps, { failure?: { error: unknown } | undefined }> {
  override state: { failure?: { error: unknown } | undefined } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } }
  }

  readonly #retry = () => this.setState({ failure: undefined })

  override render() {
    const { failure } = this.state
    const { broken, children } = this.props
    if (!failure) return children
    if (!broken) throw failure.error
    return children && broken(failure.error, this.#retry)
  }
}
