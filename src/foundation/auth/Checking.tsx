import { LoaderCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { primaryBtnCls, secondaryBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'

/** Usually it takes a moment. */
const PATIENCE_MS = 6000

interface CheckingProps {
  /** What the visitor can do when nobody answers. Without it only the page's own files are awaited. */
  waysOut?: { retry: () => void; signOut: () => void }
}

/** Stands there until it is known who the visitor is. */
export function Checking({ waysOut }: CheckingProps) {
  const { t } = useLanguage()
  const [late, setLate] = useState(false)

  useEffect(() => {
    if (late) return
    const timer = setTimeout(() => setLate(true), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [late])

  return (
    <main
      data-testid="checking"
      className="grid min-h-dvh place-content-center justify-items-center gap-3 p-4 text-center text-slate-600 text-sm"
    >
      <LoaderCircle aria-hidden className="size-6 animate-spin text-brand" />
      <p role="status">{t(waysOut && late ? 'no_answer' : 'checking_session')}</p>
      {waysOut && late && (
        <div className="flex gap-2">
          <button
            type="button"
            data-testid="checking-retry"
            onClick={() => {
              setLate(false)
              waysOut.retry()
            }}
            className={primaryBtnCls}
          >
            {t('ss_retry')}
          </button>
          <button type="button" data-testid="checking-logout" onClick={waysOut.signOut} className={secondaryBtnCls}>
            {t('logout')}
          </button>
        </div>
      )}
    </main>
  )
}
