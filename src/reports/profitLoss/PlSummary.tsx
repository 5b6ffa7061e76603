/*
 * Shows the net result of all periods as one large figure with its margin, next to a card for each
 * part it is made of. The values arrive ready-made from `plStatement`; here they are only
 * formatted and coloured. The caller can put more about the net profit under the margin through
 * `children`.
 */
import type { ReactNode } from 'react'
import { FittingFigure } from '../../foundation/dashboard/FittingFigure'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { plStatement, StatementRow } from './plStatement'
import { profitLossText } from './texts'

/**
 * The net profit has no entry, because its colour depends on its sign. A part without an entry
 * gets no bar colour, so a new row key in the statement needs a look here too.
 */
const PART_LOOKS: Partial<Record<StatementRow['key'], { bar: string; figure: string }>> = {
  revenue: { bar: '#10b981', figure: 'text-emerald-700' },
  returns: { bar: '#f59e0b', figure: 'text-amber-700' },
  expenses_row: { bar: '#f43f5e', figure: 'text-rose-700' },
  debit_total: { bar: '#10b981', figure: 'text-emerald-700' },
  credit_total: { bar: '#f43f5e', figure: 'text-rose-700' },
}

/**
 * The props take in the whole result of `plStatement`, so the caller can spread it, and a change
 * of its shape shows up here as a type error.
 */
interface PlSummaryProps extends ReturnType<typeof plStatement> {
  title: string
  /** What else there is to say of the net profit. */
  children: ReactNode
}

/** What is left of all periods together, and of what. */
export function PlSummary({ title, parts, net, margin, children }: PlSummaryProps) {
  const { t, lang } = useLanguage()
  // Only a margin of null becomes a dash; 0 is still written as 0.0%. A net of exactly 0 counts as
  // green. Three parts stand in three columns, two in two.
  return (
    <section data-testid="pl-summary" className="grid gap-3 lg:grid-cols-[minmax(0,1fr)_minmax(0,2fr)]">
      <div className={`${cardCls} @container grid content-center gap-1 p-4`}>
        <h2 className="text-slate-600 text-sm leading-5">{title}</h2>
        <p className={`font-semibold text-3xl leading-10 ${net.total < 0 ? 'text-rose-700' : 'text-emerald-700'}`}>
          <FittingFigure value={SAR(net.total)} />
        </p>
        <p className="text-slate-600 text-sm leading-5">
          {margin === null ? '—' : `${profitLossText(lang, 'margin')} `}
          {margin !== null && <bdi dir="ltr">{margin.toFixed(1)}%</bdi>}
        </p>
        {children}
      </div>
      <ul className={`grid gap-3 ${parts.length > 2 ? 'sm:grid-cols-3' : 'sm:grid-cols-2'}`}>
        {parts.map(({ key, total }) => (
          <li
            key={key}
            className={`${cardCls} @container relative flex items-center justify-between gap-3 overflow-hidden p-4 sm:grid sm:content-center sm:justify-stretch sm:gap-1`}
          >
            <span aria-hidden className="absolute inset-y-0 start-0 w-1" style={{ background: PART_LOOKS[key]?.bar }} />
            <span className="text-slate-600 text-sm leading-5">{t(key)}</span>
            <span className={`font-semibold text-lg leading-7 ${PART_LOOKS[key]?.figure}`}>
              <FittingFigure value={SAR(total)} />
            </span>
          </li>
        ))}
      </ul>
    </section>
  )
}
