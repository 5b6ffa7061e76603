import { Component, type ReactNode } from 'react'

interface FailureBoundaryProps {
  children: ReactNode
  /** Stands there after a failure; null for what the page can do without. */
  instead: ReactNode | ((retry: () => void) => ReactNode)
}

/** Keeps a part of the page that fails, or whose code can't be fetched, from taking the rest along. */
export class FailureBoundary extends Component<FailureBoundaryProps, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidCatch(error: unknown) {
    // React keeps what it caught to itself; the operator hears of it like of any other error.
    reportError(error)
  }

  #retried = false

  /**
   * Draws the part alone once more. If that fails too, its code may be gone since a release: only a reload fetches the new
   * one, and it forgets what else is open.
   */
  retry = () => {
    if (this.#retried) return window.location.reload()
    this.#retried = true
    this.setState({ failed: false })
  }

  override render() {
    const { children, instead } = this.props
    if (!this.state.failed) return children
    return typeof instead === 'function' ? instead(this.retry) : instead
  }
}
