import { Component, type ReactNode } from 'react'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'

interface ScreenBoundaryProps {
  children: ReactNode
  /** Stands there after a failure; null for what the page can do without. */
  instead?: ReactNode
}

/** Keeps a screen that fails, or whose code can't be fetched, from taking the page around it along. */
export class ScreenBoundary extends Component<ScreenBoundaryProps, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidCatch(error: unknown) {
    // React keeps what it caught to itself; the operator hears of it like of any other error.
    reportError(error)
  }

  override render() {
    const { children, instead = <ScreenFailed /> } = this.props
    return this.state.failed ? instead : children
  }
}

function ScreenFailed() {
  const { t } = useLanguage()
  return (
    <section
      role="alert"
      data-testid="screen-failed"
      className={`${cardCls} grid min-h-64 place-content-center justify-items-center gap-4 p-8 text-center text-slate-700`}
    >
      {t('screen_failed')}
      {/* After a release the old code is gone; only a reload fetches the new one. */}
      <button type="button" onClick={() => window.location.reload()} className={secondaryBtnCls}>
        {t('ss_retry')}
      </button>
    </section>
  )
}
