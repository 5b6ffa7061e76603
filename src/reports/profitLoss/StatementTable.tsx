import { seenFirst } from '../../foundation/kit/scrollSideways'
import { TableBox } from '../../foundation/kit/TableBox'
import { tableCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { formatAmount } from '../../foundation/text/numbers'
import type { StatementRow } from './plStatement'

interface StatementTableProps {
  labels: readonly string[]
  rows: readonly StatementRow[]
}

const NAME = 'sticky start-0 bg-inherit text-start'
const TOTAL = 'border-slate-200 border-s bg-inherit font-semibold md:sticky md:end-0'

/** The statement period by period, and in total. */
export function StatementTable({ labels, rows }: StatementTableProps) {
  const { t } = useLanguage()
  const latest = labels.findLastIndex((_, at) => rows.some(({ amounts }) => amounts[at] !== 0))
  return (
    <TableBox className="rounded-xl border border-slate-200 bg-white shadow-xs">
      <table data-testid="pl-table" className={tableCls.table}>
        <thead className={tableCls.head}>
          <tr className="bg-slate-50">
            <td className={`${tableCls.heading} ${NAME}`}>SAR</td>
            {labels.map((label, at) => (
              <th
                key={label}
                ref={at === latest ? seenFirst : undefined}
                scope="col"
                className={`${tableCls.heading} ${tableCls.number}`}
              >
                {label}
              </th>
            ))}
            <th scope="col" className={`${tableCls.heading} ${tableCls.number} ${TOTAL}`}>
              {t('total')}
            </th>
          </tr>
        </thead>
        <tbody className={tableCls.body}>
          {rows.map(({ key, amounts, total }) => (
            <tr key={key} className={key === 'net_profit' ? 'bg-slate-50 font-semibold' : 'bg-white'}>
              <th
                scope="row"
                className={`${tableCls.cell} ${NAME} whitespace-nowrap ${key === 'net_profit' ? 'font-semibold' : 'font-normal'}`}
              >
                {t(key)}
              </th>
              {amounts.map((amount, at) => (
                <Amount key={labels[at]} amount={amount} warns={key === 'net_profit'} />
              ))}
              <Amount amount={total} warns={key === 'net_profit'} className={TOTAL} />
            </tr>
          ))}
        </tbody>
      </table>
    </TableBox>
  )
}

interface AmountProps {
  amount: number
  /** Red below 0, which other rows are by nature. */
  warns: boolean
  className?: string
}

function Amount({ amount, warns, className = '' }: AmountProps) {
  const look = amount === 0 ? 'text-slate-500' : warns && amount < 0 ? 'text-rose-700' : ''
  return (
    <td className={`${tableCls.cell} ${tableCls.number} ${look} ${className}`}>
      <bdi dir="ltr">{formatAmount(amount)}</bdi>
    </td>
  )
}
