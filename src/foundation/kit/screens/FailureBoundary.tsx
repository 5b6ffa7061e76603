import { Component, type ReactNode } from 'react'
import { hasNewerBuild } from '../../backend/newerBuild'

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
  #trying = false

  /**
   * Draws the part alone once more, because a reload forgets what else is open. Where that failed too, or a release has taken
   * its code away, only a reload helps.
   */
  retry = async () => {
    if (this.#trying) return
    this.#trying = true
    const isOld = await hasNewerBuild().catch(() => null)
    this.#trying = false
    // Without an answer, nothing would be left of the page.
    if (isOld !== null && (isOld || this.#retried)) return window.location.reload()
    this.#retried = isOld !== null
    this.setState({ failed: false })
  }

  override render() {
    const { children, instead } = this.props
    if (!this.state.failed) return children
    return typeof instead === 'function' ? instead(this.retry) : instead
  }
}
