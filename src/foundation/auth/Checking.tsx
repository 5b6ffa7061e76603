import { LoaderCircle } from 'lucide-react'
import { useLanguage } from '../text/language'

/** Stands there until it is known who the visitor is. */
export function Checking() {
  const { t } = useLanguage()
  return (
    <main
      data-testid="checking"
      className="grid min-h-dvh place-content-center justify-items-center gap-3 text-sm text-slate-600"
    >
      <LoaderCircle aria-hidden className="size-6 animate-spin text-brand" />
      {t('checking_session')}
    </main>
  )
}
