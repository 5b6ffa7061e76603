import type { SalesInvoice } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { inputCls, stackedTableCls, tableCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { formatMoney, num } from '../../foundation/text/numbers'
import { salesText } from '../texts'

interface DiscountLinesProps {
  lines: SalesInvoice['items']
  /** What each still comes to, by line id, as are the typed amounts. */
  left: Map<string, number>
  discounts: Record<string, string>
  currency: string
  onChange: (line: string, typed: string) => void
}

/** What is taken off the price of each invoice line. */
export function DiscountLines({ lines, left, discounts, currency, onChange }: DiscountLinesProps) {
  const { t, lang } = useLanguage()
  const [most, amount] = [salesText(lang, 'amount_left'), salesText(lang, 'amount_off')]
  return (
    <table className={`${stackedTableCls.table} mb-5`}>
      <thead className={stackedTableCls.head}>
        <tr>
          <th className={`${tableCls.heading} text-start`}>{t('col_item')}</th>
          <th className={`${tableCls.heading} ${tableCls.number}`}>{most}</th>
          <th className={`${tableCls.heading} ${tableCls.number}`}>{amount}</th>
        </tr>
      </thead>
      <tbody className={stackedTableCls.body}>
        {lines.map((line, at) => {
          const worth = left.get(line.id) ?? 0
          return (
            <tr key={line.id} className={`${stackedTableCls.row} max-md:grid-cols-2! max-md:items-end`}>
              <td className={`${stackedTableCls.cell} max-md:col-span-2`}>
                <bdi>{line.description}</bdi>
              </td>
              <td data-label={most} className={`${stackedTableCls.cell} md:text-right`}>
                {formatMoney(worth, currency)}
              </td>
              <td data-label={amount} className={`${stackedTableCls.cell} md:w-44`}>
                <AmountInput
                  data-testid={`note-amount-${at}`}
                  aria-label={`${amount}: ${line.description}`}
                  placeholder="0"
                  disabled={worth === 0}
                  value={discounts[line.id]}
                  onText={typed => onChange(line.id, num(typed) > worth ? String(worth) : typed)}
                  className={`${inputCls} py-1.5!`}
                />
              </td>
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}
