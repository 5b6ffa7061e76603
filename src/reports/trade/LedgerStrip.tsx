import { FittingFigure } from '../../foundation/dashboard/FittingFigure'
import { cardCls } from '../../foundation/kit/theme'
import type { Translate } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { LedgerTotals } from './ledger'

interface LedgerStripProps {
  totals: LedgerTotals
  t: Translate
  /** Which movements these are. */
  caption: string
}

/** What went through cash and bank, below the documents. */
export function LedgerStrip({ totals, t, caption }: LedgerStripProps) {
  const card = (label: string, amount: number, look = 'text-slate-900') => (
    <div className={`${cardCls} @container px-3.5 py-2.5 max-md:last:col-span-full`}>
      <dt className="text-slate-600 text-xs leading-5">{label}</dt>
      <dd className={`font-semibold leading-6 ${look}`}>
        <FittingFigure value={SAR(amount)} />
      </dd>
    </div>
  )
  return (
    <section className="grid grid-cols-1 gap-1.5">
      <h2 className="text-slate-600 text-sm">{caption}</h2>
      <dl data-testid="rep-ledger-strip" className="grid grid-cols-2 gap-2 sm:gap-3 md:grid-cols-5">
        {card(t('opening_balance'), totals.opening)}
        {card(t('debit_total'), totals.debit, 'text-emerald-700')}
        {card(t('credit_total'), totals.credit, 'text-rose-700')}
        {card(t('closing_balance'), totals.closing)}
        {card(t('net_balance'), totals.net, 'text-brand')}
      </dl>
    </section>
  )
}
