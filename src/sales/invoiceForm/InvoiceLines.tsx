import { useLanguage } from '../../foundation/text/language'
import { type DraftLine, isBlankLine } from './draft'
import { InvoiceLineRow, LINE_COLUMNS } from './InvoiceLineRow'
import type { InvoiceEditor } from './invoiceEditor'

interface InvoiceLinesProps {
  lines: DraftLine[]
  currency: string
  editor: InvoiceEditor
}

/** Figures stand under the right end of their names, in Arabic too. */
const COLUMNS = [
  ['item_code', 'text-start'],
  ['description', 'text-start'],
  ['qty', 'pr-2 text-right'],
  ['unit_price', 'pr-2 text-right'],
  ['discount', 'text-start'],
  ['tax_rate', 'text-start'],
  ['line_total', 'text-right'],
] as const

export function InvoiceLines({ lines, currency, editor }: InvoiceLinesProps) {
  const { t } = useLanguage()
  const filled = lines.filter(line => !isBlankLine(line))
  return (
    <table className="mb-3 block text-sm">
      <thead className="block border-b border-slate-200 pb-2 text-xs text-slate-600 max-lg:hidden">
        <tr className={LINE_COLUMNS}>
          {COLUMNS.map(([label, look]) => (
            <th key={label} scope="col" className={`font-medium ${look}`}>
              {t(label)}
            </th>
          ))}
        </tr>
      </thead>
      <tbody className="grid max-lg:gap-3">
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
