import { tableCls } from '../../foundation/kit/theme'
import { DOC_LABELS } from '../../foundation/tax/docLabels'
import { vatName } from '../../foundation/tax/documentWords'
import type { InvoiceTotals } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'
import { formatMoney } from '../../foundation/text/numbers'
import { salesText } from '../texts'

interface VatSummaryProps {
  groups: InvoiceTotals['vatBreakdown']
  currency: string
}

/** The VAT of a document by category and rate. */
export function VatSummary({ groups, currency }: VatSummaryProps) {
  const { t, lang } = useLanguage()
  const { vatSummary, rate, vat } = DOC_LABELS[lang]
  return (
    <section>
      <h4 className="mb-2 font-semibold text-slate-900 text-sm">{vatSummary}</h4>
      <table className={tableCls.table}>
        <thead className={tableCls.head}>
          <tr>
            {[rate, salesText(lang, 'taxable'), vat].map(label => (
              <th key={label} scope="col" className={`${tableCls.heading} ${tableCls.number}`}>
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className={tableCls.body}>
          {groups.map(group => (
            <tr key={`${group.category}${group.rate}`}>
              {[
                vatName(group.category, group.rate, t),
                formatMoney(group.taxable, currency),
                formatMoney(group.vat, currency),
              ].map((text, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: always the same three
                <td key={at} className={`${tableCls.cell} ${tableCls.number}`}>
                  {text}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  )
}
