/*
 * Draws the statement as a table with one column per period and a total, and gives up period
 * columns when the width doesn't suffice. The markup is written by hand, while a parallel list of
 * column descriptions goes to `useFittingColumns`, which supplies the callback for columns that
 * left and the details of an opened row. Both must keep the same order: name, periods, total.
 */
import { useMemo } from 'react'
import { tableCls } from '../../foundation/kit/theme'
import type { AnyColumn } from '../../foundation/lists/table/columns'
import { opens, RowHeading } from '../../foundation/lists/table/ReportTableRows'
import { TableBox } from '../../foundation/lists/table/TableBox'
import { useFittingColumns } from '../../foundation/lists/table/useFittingColumns'
import { useLanguage } from '../../foundation/text/language'
import { formatAmount } from '../../foundation/text/numbers'
import type { StatementRow } from './plStatement'

interface StatementTableProps {
  /**
   * Must be distinct, as they serve as React keys, and in the same order as each row's `amounts`.
   */
  labels: readonly string[]
  rows: readonly StatementRow[]
}

const NAME = 'text-start'
const TOTAL = 'border-slate-200 border-s font-semibold'

/** The statement period by period, and in total. */
export function StatementTable({ labels, rows }: StatementTableProps) {
  const { t } = useLanguage()
  // Describes the same columns as the table below. Periods are keyed by position, so the first has
  // the key `0`.
  const columns = useMemo(
    (): AnyColumn<StatementRow>[] => [
      { key: 'name', label: '', strong: true, text: ({ key }) => t(key) },
      ...labels.map(
        (label, at): AnyColumn<StatementRow> => ({
          key: String(at),
          label,
          type: 'money',
          value: ({ amounts }: StatementRow) => amounts[at],
        }),
      ),
      { key: 'total', label: t('total'), type: 'money', strong: true },
    ],
    [labels, t],
  )
  // `open` can be unset; rows get a click handler and a pointer cursor only when it is there.
  const { fitting, open, details } = useFittingColumns(columns)
  // Where there isn't room for all periods, the latest stay of those in which something happened.
  const isEmpty = (at: number) => rows.every(({ amounts }) => amounts[at] === 0)
  // Empty periods leave first, then the rest, each group from the earliest on. With amounts only
  // in April and May, positions 0 to 2 and 5 to 11 go before 3 and 4. A period is empty only if
  // every row has 0 there, so one whose net is 0 but had movement stays longer. `TableBox` gets
  // each position plus 1, because the name column comes first.
  const leaving = [...labels.keys()].sort((a, b) => Number(isEmpty(b)) - Number(isEmpty(a)) || a - b)
  return (
    <>
      <TableBox
        className="rounded-xl border border-slate-200 bg-white shadow-xs"
        leaving={leaving.map(at => at + 1)}
        periods
        onLeft={fitting.onLeft}
      >
        <table data-testid="pl-table" className={tableCls.table}>
          <thead className={tableCls.head}>
            <tr className="bg-slate-50">
              <td className={`${tableCls.heading} ${NAME}`}>SAR</td>
              {labels.map(label => (
                <th key={label} scope="col" className={`${tableCls.heading} ${tableCls.number}`}>
                  {label}
                </th>
              ))}
              <th scope="col" className={`${tableCls.heading} ${tableCls.number} ${TOTAL}`}>
                {t('total')}
              </th>
            </tr>
          </thead>
          <tbody className={tableCls.body}>
            {rows.map(row => {
              const { key, amounts, total } = row
              return (
                <tr
                  key={key}
                  className={`${key === 'net_profit' ? 'bg-slate-50 font-semibold' : 'bg-white'} ${open ? 'cursor-pointer' : ''}`}
                  {...opens(open && (() => open(row)))}
                >
                  <RowHeading
                    onOpen={open && (() => open(row))}
                    className={`${tableCls.cell} ${NAME} whitespace-nowrap`}
                  >
                    {t(key)}
                  </RowHeading>
                  {amounts.map((amount, at) => (
                    <Amount key={labels[at]} amount={amount} warns={key === 'net_profit'} />
                  ))}
                  <Amount amount={total} warns={key === 'net_profit'} className={TOTAL} />
                </tr>
              )
            })}
          </tbody>
        </table>
      </TableBox>
      {details}
    </>
  )
}

interface AmountProps {
  amount: number
  /** Red below 0, which other rows are by nature. */
  warns: boolean
  className?: string
}

function Amount({ amount, warns, className = '' }: AmountProps) {
  // Zero is checked first, so a net profit of 0 is grey. Below 0 only a row that warns turns red:
  // returns of -100 keep the normal colour, a net profit of -50 doesn't.
  const look = amount === 0 ? 'text-slate-500' : warns && amount < 0 ? 'text-rose-700' : ''
  // The fixed direction keeps the minus sign in front of the digits on a right-to-left page.
  return (
    <td className={`${tableCls.cell} ${tableCls.number} ${look} ${className}`}>
      <bdi dir="ltr">{formatAmount(amount)}</bdi>
    </td>
  )
}
