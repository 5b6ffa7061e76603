import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { IssuedMaterial, Shortage } from './materials'
import { materialText } from './texts'

/** What was taken out of the stock for something. */
export function IssuedList({ title, issued }: { title: string; issued: IssuedMaterial[] }) {
  const { lang } = useLanguage()
  return (
    <section>
      <h3 className="mb-1.5 font-medium text-slate-600 text-sm">{title}</h3>
      <DataTable noSort cols={issuedColumns(lang)} rows={issued} />
    </section>
  )
}

/** What wasn't there. */
export function ShortageList({ short }: { short: Shortage[] }) {
  const { lang } = useLanguage()
  return <DataTable noSort cols={shortageColumns(lang)} rows={short} />
}

const issuedColumns = (lang: Lang): ReportColumn<IssuedMaterial>[] => [
  {
    key: 'name',
    label: materialText(lang, 'material'),
    strong: true,
    text: ({ name, code }) => name || code,
  },
  {
    key: 'qty',
    label: materialText(lang, 'qty'),
    text: ({ qty, uom }) => [formatInt(qty), uom].filter(Boolean).join(' '),
  },
  {
    key: 'unit_cost',
    label: materialText(lang, 'value'),
    type: 'money',
    value: ({ qty, unit_cost }) => qty * unit_cost,
  },
]

const shortageColumns = (lang: Lang): ReportColumn<Shortage>[] => [
  { key: 'name', label: materialText(lang, 'material'), strong: true },
  quantityColumn('required', materialText(lang, 'required')),
  quantityColumn('available', materialText(lang, 'available')),
  quantityColumn('missing', materialText(lang, 'missing')),
]
