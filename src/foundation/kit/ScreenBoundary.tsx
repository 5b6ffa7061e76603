import type { ReactNode } from 'react'
import { useLanguage } from '../text/language'
import { FailureBoundary } from './FailureBoundary'
import { cardCls, secondaryBtnCls } from './theme'

interface ScreenBoundaryProps {
  children: ReactNode
  /** Stands there after a failure; null for what the page can do without. */
  instead?: ReactNode
}

/** Keeps a screen that fails, or whose code can't be fetched, from taking the page around it along. */
export const ScreenBoundary = ({ children, instead = <ScreenFailed /> }: ScreenBoundaryProps) => (
  <FailureBoundary instead={instead}>{children}</FailureBoundary>
)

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
