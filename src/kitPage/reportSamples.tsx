/*
 * Holds two parts of the kit page: a report over many sample invoices, and a register whose
 * invoices can be added, edited and deleted. In the report, one filter hook supplies the rows for
 * the figures and the table, so both follow the same filters. The register keeps its invoices in
 * component state and changes them only through the save and delete handlers. Both draw on the
 * same status table and the same columns for each language.
 */
import { Banknote, CircleAlert, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { FigureRow } from '../foundation/dashboard/FigureRow'
import { primaryBtnCls } from '../foundation/kit/theme'
import { CrudListScreen } from '../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../foundation/lists/crud/CrudRowActions'
import type { CrudField, EnteredRecord } from '../foundation/lists/crud/crudSpec'
import { FilterBar } from '../foundation/lists/filters/FilterBar'
import { optionsOf } from '../foundation/lists/filters/optionsOf'
import { usePeriodFilter } from '../foundation/lists/filters/usePeriodFilter'
import { ListPage } from '../foundation/lists/ListPage'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { ReportTable } from '../foundation/lists/table/ReportTable'
import type { StatusTable } from '../foundation/records/statuses'
import { statusColumn } from '../foundation/records/statuses'
import { readFirstSheet } from '../foundation/sheets/readFirstSheet'
import { type Lang, useLanguage } from '../foundation/text/language'
import { formatInt, num, SAR } from '../foundation/text/numbers'
import { Sample } from './Sample'
import { type SampleInvoice, sampleEmployees, sampleInvoices } from './samples'
import { useSay } from './useSay'

/**
 * One source for the status column, the choices in the register's form and its status filter, so a
 * status changed here changes in all three.
 */
const STATUSES: StatusTable<SampleInvoice['status']> = {
  paid: { ar: 'مدفوعة', en: 'Paid', tone: 'good' },
  open: { ar: 'مفتوحة', en: 'Open', tone: 'info' },
  late: { ar: 'متأخرة', en: 'Late', tone: 'risk' },
}

/**
 * Most labels carry both languages, but `statusColumn` is given one, which is why the whole list
 * is built per language.
 */
const columnsIn = (lang: Lang): ReportColumn<SampleInvoice>[] => [
  { key: 'number', label: { ar: 'الرقم', en: 'Number' }, ltr: true, strong: true, card: 'plain' },
  { key: 'customer', label: { ar: 'العميل', en: 'Customer' }, card: 'name' },
  { key: 'city', label: { ar: 'المدينة', en: 'City' }, card: 'none' },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, type: 'date', card: 'plain' },
  statusColumn(STATUSES, lang),
  { key: 'total', label: { ar: 'الإجمالي', en: 'Total' }, type: 'money', total: 'sum', strong: true },
  {
    key: 'change',
    label: { ar: 'التغير', en: 'Change' },
    type: 'money',
    // Gives figures of both signs: a paid invoice has no balance, so it yields minus half its
    // total, and the others yield plus half. The first sample, paid with a total of 115.5, gives
    // -57.75; the second, late with 8,034.5, gives 4,017.25.
    value: row => row.balance - row.total / 2,
    total: 'sum',
  },
]

// Made once for each language: a table sorts again when its columns are other ones.
const COLUMNS = { ar: columnsIn('ar'), en: columnsIn('en') }

// kit.html?part=reports&rows=50000 shows how a long list behaves.
const rows = sampleInvoices(num(new URLSearchParams(window.location.search).get('rows')) || 420)

/** A report with its filters, and how it looks with little or nothing in it. */
export function ReportsPart() {
  const { lang } = useLanguage()
  // The hook gets the array built when the module loads, so a render doesn't make new rows. Its
  // three results belong together: `filtered` feeds figures and table, `range` tells the table its
  // period, and `bar` drives the filter controls. Passing `rows` to the table instead would leave
  // the filters without effect.
  const { filtered, range, bar } = usePeriodFilter(rows, {
    id: 'kit-inv',
    partyKey: 'customer',
    textKeys: ['city'],
    initialPeriod: 'all',
  })
  const say = useSay()
  // Summed again only when the filtered rows change, not when just the language does, which counts
  // with tens of thousands of rows. No rows give 0.
  const total = useMemo(() => filtered.reduce((sum, invoice) => sum + invoice.total, 0), [filtered])
  // Every third sample is late, starting with the second: 140 of the default 420. The figure is
  // marked as a warning only above zero.
  const late = useMemo(() => filtered.filter(({ status }) => status === 'late').length, [filtered])
  // A copy, so that the muted mark stays out of the shared rows and the report above. It stands
  // between two normal rows in the statement, whose opening and closing balances are fixed values
  // and aren't worked out from these rows.
  const cancelled = { ...rows[2], _muted: true }
  return (
    <>
      <Sample ar="صفحة قائمة" en="List page">
        <ListPage
          id="kit-list"
          title={say('فواتير المبيعات', 'Sales invoices')}
          subtitle={say('رأس في سطر، ثم الأرقام، ثم السجلات', 'A head in one line, the figures, and then the records')}
          actions={
            <button type="button" className={primaryBtnCls}>
              <Plus aria-hidden className="size-4" />
              {say('فاتورة جديدة', 'New invoice')}
            </button>
          }
          figures={
            <FigureRow
              items={[
                { label: say('الإجمالي', 'Total'), value: SAR(total), delta: 12 },
                { label: say('عدد الفواتير', 'Invoices'), value: formatInt(filtered.length) },
                { label: say('متأخرة', 'Late'), value: formatInt(late), warn: late > 0 },
              ]}
            />
          }
        >
          <ReportTable
            id="kit-report"
            title={{ ar: 'فواتير المبيعات', en: 'Sales invoices' }}
            exportName="invoices"
            settings={{
              company_name: 'شركة الأفق للتجارة',
              company_name_en: 'Horizon Trading',
              phone: '+966 11 456 7890',
            }}
            columns={COLUMNS[lang]}
            rows={filtered}
            period={range}
            pageSize={12}
            index
            toolbar={
              <FilterBar
                {...bar}
                partyLabel={say('العميل', 'Customer')}
                placeholder={say('رقم أو مدينة أو مبلغ', 'Number, city or amount')}
              />
            }
          />
        </ListPage>
      </Sample>
      <Sample ar="كشف حساب برصيد افتتاحي وختامي" en="Statement with opening and closing balance">
        <ReportTable
          noExport
          columns={COLUMNS[lang]}
          rows={[rows[0], cancelled, rows[1]]}
          opening={{ label: { ar: 'رصيد افتتاحي', en: 'Opening balance' }, values: { total: 12_500 } }}
          closing={{ label: { ar: 'رصيد ختامي', en: 'Closing balance' }, values: { total: -310.5 } }}
          onRowClick={() => {}}
        />
      </Sample>
      <Sample ar="قراءة جدول بيانات" en="Reading a spreadsheet">
        <SheetReader />
      </Sample>
      <Sample ar="بلا سجلات" en="No records">
        <ReportTable noExport columns={COLUMNS[lang]} rows={[]} />
      </Sample>
    </>
  )
}

/** Tells what a file holds, or the code of its refusal. */
function SheetReader() {
  const { lang } = useLanguage()
  const [found, setFound] = useState('')
  // Both outcomes end in the same text: a readable file gives its number of rows, the width of its
  // first row and that row's cells, so three rows headed by a and b read "3 × 2: a, b". A refusal
  // is turned into a string, so the promise doesn't reject because of it.
  const read = (file: File) =>
    readFirstSheet(file, { asText: true }).then(
      sheet => setFound(`${sheet.length} × ${sheet[0]?.length ?? 0}: ${sheet[0]?.join(', ')}`),
      error => setFound(String(error)),
    )
  // Clearing the file choice leaves no first file, so nothing is read and the last result stays.
  return (
    <div className="flex flex-wrap items-center gap-3 text-sm">
      <input
        type="file"
        accept=".xlsx,.csv"
        data-testid="kit-sheet"
        aria-label={lang === 'en' ? 'Spreadsheet' : 'جدول بيانات'}
        onChange={({ target }) => target.files?.[0] && read(target.files[0])}
      />
      <output data-testid="kit-sheet-found">{found}</output>
    </div>
  )
}

/**
 * `satisfies` checks the entries yet keeps their narrow types, such as the literal keys, and
 * `save` derives the type of an entered record from them. City and balance have no field here, so
 * `save` has to get them from elsewhere.
 */
const FIELDS = [
  { key: 'number', label: { ar: 'الرقم', en: 'Number' }, required: true, readOnlyOnEdit: true },
  { key: 'customer', label: { ar: 'العميل', en: 'Customer' }, required: true },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, type: 'date', required: true },
  {
    key: 'status',
    label: { ar: 'الحالة', en: 'Status' },
    type: 'select',
    required: true,
    options: optionsOf(STATUSES),
    default: 'open',
  },
  { key: 'total', label: { ar: 'الإجمالي', en: 'Total' }, type: 'number', required: true },
  { key: 'seller_id', label: { ar: 'البائع', en: 'Salesperson' }, type: 'employee', among: sampleEmployees },
  {
    key: 'items',
    label: { ar: 'البنود', en: 'Items' },
    type: 'lines',
    cols: [
      { key: 'unit', label: { ar: 'الوحدة', en: 'Unit' }, type: 'select', options: [{ v: 'kg', l: 'kg' }] },
      { key: 'name', label: { ar: 'الصنف', en: 'Item' } },
      { key: 'qty', label: { ar: 'الكمية', en: 'Quantity' }, type: 'number', default: 1 },
    ],
  },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
] satisfies CrudField<SampleInvoice>[]

/** A register made from a description, one that isn't enabled yet, and one without records. */
export function RegisterPart() {
  const { lang } = useLanguage()
  // The function form builds the eight samples on the first render only; later renders keep what
  // was saved or deleted.
  const [invoices, setInvoices] = useState(() => sampleInvoices(8))
  const name = { ar: 'الفواتير', en: 'Invoices' }
  // Paid samples have a balance of 0 and add nothing. The first eight hold five unpaid ones, which
  // gives 103,038.5.
  const open = invoices.reduce((sum, { balance }) => sum + balance, 0)

  const save = async (record: EnteredRecord<SampleInvoice, (typeof FIELDS)[number]>, row?: SampleInvoice) => {
    // Keeps the promise pending for 600 ms, so the form has a saving state to show.
    await new Promise(done => setTimeout(done, 600))
    // Later spreads win: entered values go over the edited row, and that row over the first
    // sample, which fills what the form lacks. A new record thus gets that sample's city and its
    // balance of 0. The id comes last so that an edit keeps its own, while a new record takes its
    // number as id.
    const saved = { ...sampleInvoices(1)[0], ...row, ...record, id: row?.id ?? record.number }
    // Puts the saved invoice first and drops the earlier one with its id, so an edit moves the
    // record to the top instead of doubling it.
    setInvoices([saved, ...invoices.filter(({ id }) => id !== saved.id)])
  }

  // The second screen gets the same fields, columns and save handler but no rows; `notEnabled` and
  // the name of an SQL file set it apart.
  return (
    <>
      <Sample ar="سجل من مواصفته" en="Register from its specification">
        <CrudListScreen
          id="kit-reg"
          title={name}
          subtitle={{ ar: 'فواتير المبيعات وأرصدتها', en: 'Sales invoices and their balances' }}
          kpis={[
            { icon: Banknote, label: lang === 'en' ? 'Invoices' : 'الفواتير', value: invoices.length },
            { icon: CircleAlert, label: lang === 'en' ? 'Open' : 'المتبقي', value: SAR(open), warn: true },
          ]}
          fields={FIELDS}
          rows={invoices}
          columns={COLUMNS[lang]}
          searchKeys={['number', 'customer']}
          statusKey="status"
          statusOptions={optionsOf(STATUSES)}
          exportName="invoices"
          rowActions={[
            EDIT_ACTION,
            { key: 'pause', label: { ar: 'إيقاف مؤقت', en: 'Pause' }, more: true, onClick: () => {} },
          ]}
          onSave={save}
          onDelete={async row => setInvoices(invoices.filter(({ id }) => id !== row.id))}
        />
      </Sample>
      <Sample ar="ميزة غير مفعّلة بعد" en="Feature that isn't enabled yet">
        <CrudListScreen
          id="kit-off"
          title={name}
          notEnabled
          sqlFile="20261014100000_invoices.sql"
          fields={FIELDS}
          columns={COLUMNS[lang]}
          onSave={save}
        />
      </Sample>
    </>
  )
}
