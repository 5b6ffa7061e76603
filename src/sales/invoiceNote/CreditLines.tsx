import type { SalesInvoice } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { inputCls, stackedTableCls, tableCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, formatMoney, num } from '../../foundation/text/numbers'

interface CreditLinesProps {
  lines: SalesInvoice['items']
  /** By line id, as are the typed quantities. */
  returnable: Map<string, number>
  quantities: Record<string, string>
  currency: string
  onChange: (line: string, typed: string) => void
}

/** How much of each invoice line comes back. */
export function CreditLines({ lines, returnable, quantities, currency, onChange }: CreditLinesProps) {
  const { t } = useLanguage()
  const number = tableCls.number
  const first = lines.find(({ id }) => returnable.get(id))
  return (
    <table className={`${stackedTableCls.table} mb-5`}>
      <thead className={stackedTableCls.head}>
        <tr>
          <th className={`${tableCls.heading} text-start`}>{t('col_item')}</th>
          <th className={`${tableCls.heading} ${number}`}>{t('max_qty_returnable')}</th>
          <th className={`${tableCls.heading} ${number}`}>{t('qty')}</th>
          <th className={`${tableCls.heading} ${number}`}>{t('unit_price')}</th>
        </tr>
      </thead>
      <tbody className={stackedTableCls.body}>
        {lines.map((line, at) => {
          const most = returnable.get(line.id) ?? 0
          return (
            <tr key={line.id} className={`${stackedTableCls.row} max-md:grid-cols-3! max-md:items-end`}>
              <td className={`${stackedTableCls.cell} max-md:col-span-3`}>
                <bdi>{line.description}</bdi>
              </td>
              <td data-label={t('max_qty_returnable')} className={`${stackedTableCls.cell} md:text-right`}>
                {formatInt(most)}
              </td>
              <td data-label={t('qty')} className={`${stackedTableCls.cell} md:w-32`}>
                <AmountInput
                  data-testid={`note-qty-${at}`}
                  aria-label={`${t('qty')}: ${line.description}`}
                  placeholder="0"
                  autoFocus={line === first}
                  disabled={most === 0}
                  value={quantities[line.id]}
                  onText={typed => onChange(line.id, num(typed) > most ? String(most) : typed)}
                  className={`${inputCls} py-1.5!`}
                />
              </td>
              <td data-label={t('unit_price')} className={`${stackedTableCls.cell} md:text-right`}>
                {formatMoney(line.unit_price, currency)}
              </td>
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}
