import { tableCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { type DraftLine, isBlankLine } from './draft'
import { InvoiceLineRow } from './InvoiceLineRow'
import type { InvoiceEditor } from './invoiceEditor'

interface InvoiceLinesProps {
  lines: DraftLine[]
  currency: string
  editor: InvoiceEditor
}

const COLUMNS = [
  ['item_code', 'w-40'],
  ['description', ''],
  ['qty', 'w-20'],
  ['unit_price', 'w-28'],
  ['discount', 'w-36'],
  ['tax_rate', 'w-36'],
  ['line_total', 'w-32'],
] as const
const FIGURES = ['qty', 'unit_price', 'line_total']

export function InvoiceLines({ lines, currency, editor }: InvoiceLinesProps) {
  const { t } = useLanguage()
  const filled = lines.filter(line => !isBlankLine(line))
  return (
    <table className={`${tableCls.table} mb-3 table-fixed @max-3xl:block`}>
      <thead className="border-b border-slate-200 text-xs text-slate-600 @max-3xl:hidden">
        <tr>
          {COLUMNS.map(([label, width]) => (
            <th
              key={label}
              scope="col"
              className={`px-1 pb-2 font-medium ${width} ${FIGURES.includes(label) ? 'text-right' : 'text-start'}`}
            >
              {t(label)}
            </th>
          ))}
          <td className="w-10" />
        </tr>
      </thead>
      <tbody className="@max-3xl:grid @max-3xl:gap-3">
        {lines.map((line, at) => (
          <InvoiceLineRow
            key={line.id}
            {...{ line, at, currency, editor }}
            only={lines.length === 1}
            required={filled.includes(line) || (filled.length === 0 && at === 0)}
            hasSerials={editor.hasSerials(line)}
          />
        ))}
      </tbody>
    </table>
  )
}
