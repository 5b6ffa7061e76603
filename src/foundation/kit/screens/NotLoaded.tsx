import { RotateCw } from 'lucide-react'
import { useLanguage } from '../../text/language'
import { cardCls, secondaryBtnCls } from '../theme'

/** Stands in place of records that couldn't be read, which must not look as if there were none. */
export function NotLoaded({ id, onRetry }: { id: string; onRetry: () => void }) {
  const { t } = useLanguage()
  return (
    <section role="alert" className={`${cardCls} grid justify-items-center gap-4 px-4 py-16 text-slate-600`}>
      {t('ss_err_load')}
      <button type="button" data-testid={`${id}-retry`} onClick={onRetry} className={secondaryBtnCls}>
        <RotateCw aria-hidden className="size-4" />
        {t('ss_retry')}
      </button>
    </section>
  )
}
