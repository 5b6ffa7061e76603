import { Fragment } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/notices/Notice'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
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

  const wrong = [main, ...others].flatMap(({ figures, failed }) => (failed ? [] : checksOf(figures))).filter(differs)
  // No document is missing for that one.
  const different = wrong.filter(({ check_key }) => check_key !== 'stock_value')
  const ok = wrong.length === 0
  return (
    <div data-testid="tb-health" data-ok={ok ? '1' : '0'}>
      <Notice tone={ok ? 'good' : 'warn'}>
        {ok && ledgerToolText(lang, 'health_ok')}
        {different.length > 0 && (
          <p>
            {fillCounts(ledgerToolText(lang, 'health_differs'), { count: different.length })}
            {different.map(({ check_key }, at) => (
              <Fragment key={check_key}>
                {at > 0 && (lang === 'en' ? ', ' : '، ')}
                <bdi>{check_key}</bdi>
              </Fragment>
            ))}
            {ledgerToolText(lang, 'health_where')}
          </p>
        )}
        {wrong.length > different.length && (
          <p>{fillTemplate(ledgerToolText(lang, 'health_stock'), { date: ltr(to ?? '') })}</p>
        )}
      </Notice>
    </div>
  )
}
