import { Fragment } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/notices/Notice'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { checksOf, differs } from './reconciliation'
import { ledgerToolText } from './texts'

/** Says above a trial balance whether it can be trusted: all documents are in the ledger through the period's end. */
export function LedgerHealthBanner({ to }: { to?: string }) {
  const { lang } = useLanguage()
  const period = { p_from: null, p_to: to || null }
  const main = useFigures('ledger_reconciliation', period)
  const others = [
    useFigures('ledger_assets_reconciliation', period),
    useFigures('ledger_sectors_reconciliation', period),
  ]
  const waiting = others.some(({ figures, failed }) => !figures && !failed)
  // The balance below stands by itself: without an answer there is nothing to say of it.
  if (!main.figures || main.failed || waiting) return null

  const different = [main, ...others]
    .flatMap(({ figures, failed }) => (failed ? [] : checksOf(figures)))
    .filter(differs)
  const ok = different.length === 0
  return (
    <div data-testid="tb-health" data-ok={ok ? '1' : '0'}>
      <Notice tone={ok ? 'good' : 'warn'}>
        {ok ? (
          ledgerToolText(lang, 'health_ok')
        ) : (
          <>
            {fillCounts(ledgerToolText(lang, 'health_differs'), { count: different.length })}
            {different.map(({ check_key }, at) => (
              <Fragment key={check_key}>
                {at > 0 && (lang === 'en' ? ', ' : '، ')}
                <bdi>{check_key}</bdi>
              </Fragment>
            ))}
            {ledgerToolText(lang, 'health_where')}
          </>
        )}
      </Notice>
    </div>
  )
}
