/*
 * Keeps the list of work centres: their codes, names and hourly rates. The rows and the functions
 * that write them come from one shared table, and the generic list screen does the showing and
 * editing. What this code adds is the rule for codes: checking, comparing and saving all use the
 * same tidied form, so what passed the check is what gets stored.
 */
import type { MfgWorkCenter } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { SECTOR_CODE, useCanEdit } from '../frame/sectors'
import { workCentres } from './manufacturingSteps'
import { manufacturingText } from './texts'

/**
 * Brings a typed code to its stored form: ` wc-1 ` becomes `WC-1`.
 */
const codeOf = (typed: unknown) => textOf(typed).trim().toUpperCase()

/** Where products are made, and what an hour there costs. */
export function WorkCentresTab() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit('manufacturing')
  // The rows are taken out by name; what remains holds the loading state for `listState` and the
  // functions for inserting, updating and deleting.
  const { rows, ...source } = useKeptTable(workCentres)
  const fields = centreFields(lang)
  return (
    <CrudListScreen
      id="wc"
      title={manufacturingText(lang, 'centers')}
      newLabel={manufacturingText(lang, 'new_center')}
      canCreate={canEdit}
      rows={rows}
      {...listState(source)}
      fields={fields}
      columns={centreColumns(lang)}
      searchKeys={['code', 'name']}
      emptyText={manufacturingText(lang, 'none')}
      validate={({ code, hourly_rate }, row) => {
        // Tests the tidied code, so small letters or spaces around it are no fault in themselves.
        if (!SECTOR_CODE.test(codeOf(code))) return manufacturingText(lang, 'code_hint')
        // A rate of 0 is allowed; only negative ones are refused.
        if (num(hourly_rate) < 0) return manufacturingText(lang, 'bad_rate')
        // Leaves out the row being edited, which would otherwise clash with its own code. For a
        // new centre `row` is undefined, so every held row is compared.
        const taken = rows.some(other => other.id !== row?.id && other.code === codeOf(code))
        return taken ? manufacturingText(lang, 'code_taken') : null
      }}
      rowActions={canEdit ? [EDIT_ACTION] : undefined}
      onSave={(entered, row) => {
        // Overrides the typed code with its tidied form, and stores 0 where the rate is null or
        // undefined.
        const centre = { ...entered, code: codeOf(entered.code), hourly_rate: entered.hourly_rate ?? 0 }
        // An existing row means an update; without one the centre is inserted.
        return row ? source.updateRow(row.id, centre) : source.insertRow(centre)
      }}
      onDelete={canEdit ? ({ id }) => source.deleteRow(id) : undefined}
    />
  )
}

/**
 * `satisfies` checks the keys against the record while keeping the exact types of the fields.
 */
const centreFields = (lang: Lang) =>
  [
    { key: 'code', label: manufacturingText(lang, 'code'), required: true },
    { key: 'name', label: { ar: 'الاسم', en: 'Name' }, required: true },
    { key: 'hourly_rate', label: manufacturingText(lang, 'rate'), type: 'number' },
    { key: 'active', label: { ar: 'مفعّل', en: 'Active' }, type: 'yes_no', default: true },
    { key: 'notes', label: manufacturingText(lang, 'notes'), type: 'textarea' },
  ] satisfies CrudField<MfgWorkCenter>[]

const centreColumns = (lang: Lang): ReportColumn<MfgWorkCenter>[] => [
  { key: 'code', label: manufacturingText(lang, 'code'), ltr: true },
  { key: 'name', label: { ar: 'الاسم', en: 'Name' }, strong: true },
  { key: 'hourly_rate', label: manufacturingText(lang, 'rate'), type: 'money' },
  { key: 'active', label: { ar: 'مفعّل', en: 'Active' }, text: ({ active }) => (active ? '✓' : '—') },
]
