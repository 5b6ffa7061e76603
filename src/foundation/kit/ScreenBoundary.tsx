import { type ReactNode, useState } from 'react'
import { useLanguage } from '../text/language'
import { FailureBoundary } from './FailureBoundary'
import { cardCls, secondaryBtnCls } from './theme'

interface ScreenBoundaryProps {
  children: ReactNode
  /** Stands there after a failure; null for what the page can do without. */
  instead?: ReactNode
}

/** Keeps a screen that fails, or whose code can't be fetched, from taking the page around it along. */
export function ScreenBoundary({ children, instead }: ScreenBoundaryProps) {
  const [tried, setTried] = useState(false)

  function failed(retry: () => void) {
    if (instead !== undefined) return instead
    return (
      <ScreenFailed
        onRetry={() => {
          // After a release the old code is gone; only a reload fetches the new one. It forgets what else is open.
          if (tried) return window.location.reload()
          setTried(true)
          retry()
        }}
      />
    )
  }
  return <FailureBoundary instead={failed}>{children}</FailureBoundary>
}

function ScreenFailed({ onRetry }: { onRetry: () => void }) {
  const { t } = useLanguage()
  return (
    <section
      role="alert"
      data-testid="screen-failed"
      className={`${cardCls} grid min-h-64 place-content-center justify-items-center gap-4 p-8 text-center text-slate-700`}
    >
      {t('screen_failed')}
      <button type="button" onClick={onRetry} className={secondaryBtnCls}>
        {t('ss_retry')}
      </button>
    </section>
  )
}
