import { Plus } from 'lucide-react'
import { type ReactNode, useDeferredValue, useMemo, useRef, useState } from 'react'
import { FigureRow } from '../../dashboard/FigureRow'
import type { KpiItem } from '../../dashboard/KpiGrid'
import { useNewForm } from '../../forms/useNewForm'
import { BriefNotices, Notice } from '../../kit/notices/Notice'
import { inputCls, primaryBtnCls, secondaryBtnCls } from '../../kit/theme'
import type { ReportSpec } from '../../paper/reportSpec'
import { type Bilingual, useLanguage } from '../../text/language'
import { apart } from '../../text/ltr'
import { textOf } from '../../text/numbers'
import { pickLang } from '../../text/pickLang'
import { plain } from '../../text/textSearch'
import { SearchBox } from '../filters/SearchBox'
import { ListPage } from '../ListPage'
import { RecordDetails } from '../RecordDetails'
import { ReportButtons } from '../report/ReportButtons'
import { ReportToolbar } from '../report/ReportToolbar'
import { cellValue, type FieldOf, formatCell, isNumericType, type ReportColumn } from '../table/columns'
import { ReportTable } from '../table/ReportTable'
import type { ServerPage } from '../table/useReportRows'
import { reportText } from '../texts'
import { CrudForm } from './CrudForm'
import { type CrudRowAction, CrudRowActions } from './CrudRowActions'
import { type CrudField, type CrudOption, type EnteredRecord, type FormValues, recordOf } from './crudSpec'
import { fieldColumns } from './fieldColumns'

type Text = string | Bilingual

/** What is looked for in a register; the status is "all" until one is chosen. */
export interface Sought {
  query: string
  status: string
}

/** A register that only the server holds whole: the rows are a page of it, and the server looks for what is sought. */
interface ServerList<Row> extends ServerPage {
  size: number
  sought: Sought
  onSought: (sought: Sought) => void
  /** Reads all rows that are sought, for paper and files. */
  readAll: () => Promise<Row[]>
}

/** A register of records: what it lists, how a record is entered, and what can be done with one. */
export interface CrudSpec<Row extends { id: string }, Field extends CrudField<Row> = CrudField<Row>> {
  /** Root of all test ids. */
  id: string
  title?: Text
  subtitle?: Text
  /** The tables of the feature are missing. */
  notEnabled?: boolean
  /** The migration that makes them. */
  sqlFile?: string
  fields: readonly Field[]
  rows?: Row[]
  /** The first rows, while the others are on their way. */
  early?: Row[]
  /** The rows are on their way. */
  loading?: boolean
  /** Reads the rows again, where they couldn't be read. */
  onRetry?: () => void
  server?: ServerList<Row>
  /** These are only a part of the rows, so that no figure is built on them. */
  capped?: boolean
  columns: ReportColumn<Row>[]
  /** What only an opened record tells, where it isn't edited. */
  details?: ReportColumn<Row>[]
  kpis?: KpiItem[]
  /**
   * Gets the record as its table takes it, and all that was entered, also what isn't stored.
   * A result of false or null tells that nothing was saved.
   */
  onSave: (record: EnteredRecord<Row, Field>, row: Row | undefined, entered: FormValues) => Promise<unknown>
  onDelete?: (row: Row) => Promise<unknown>
  canDelete?: (row: Row) => boolean
  rowActions?: CrudRowAction<Row>[]
  canCreate?: boolean
  newLabel?: Text
  /** Stands below another register, which has the one filled button of the screen. */
  isSecond?: boolean
  searchKeys?: FieldOf<Row>[]
  statusKey?: FieldOf<Row>
  statusOptions?: CrudOption[]
  /** What a new record starts with. */
  prefill?: () => FormValues
  extraToolbar?: ReactNode
  /** What was chosen there, as the paper says it. */
  filters?: ReportSpec['filters']
  exportName?: string
  banner?: ReactNode
  /** A notice that stays for long: it shares the row of the figures, so that the records stand as high as without it. */
  besideFigures?: ReactNode
  emptyText?: Text
  /** What belongs here and what for, told as long as there is nothing. */
  belongs?: Text
  validate?: (values: FormValues, row?: Row) => Text | null | undefined
  /** What follows from the entries, below them while they are typed. */
  formFoot?: (values: FormValues) => ReactNode
  rowClass?: (row: Row) => string | undefined
  /** Which rows the totals count; all by default. */
  totalWhere?: (row: Row) => boolean
}

/** The screen of a simple register, made from a description of its columns and fields. */
export function CrudListScreen<Row extends { id: string }, Field extends CrudField<Row> = CrudField<Row>>(
  spec: CrudSpec<Row, Field>,
) {
  const { id, server, columns, searchKeys, statusKey = '', statusOptions, exportName, canCreate = true } = spec
  const { t, lang } = useLanguage()
  const [form, setForm] = useState<{ row?: Row; initial?: object }>()
  const [ownSought, setOwnSought] = useState<Sought>({ query: '', status: 'all' })
  /** A record that is to be read, and can't be changed any more. */
  const [read, setRead] = useState<Row>()
  const tableReport = useRef<() => ReportSpec>(null)
  useNewForm(!spec.notEnabled && canCreate && (() => setForm({ initial: spec.prefill?.() })))

  const { query, status } = server?.sought ?? ownSought
  const seek = (changes: Partial<Sought>) => (server?.onSought ?? setOwnSought)({ query, status, ...changes })

  const partial = Boolean(spec.early?.length)
  const rows = partial ? spec.early : spec.rows
  const title = pickLang(spec.title, lang) ?? ''
  const subtitle = pickLang(spec.subtitle, lang)
  const retry = rows?.length || spec.loading ? undefined : spec.onRetry
  const isUnknown = Boolean(retry) || (spec.loading && !rows?.length) || partial
  const kpis = spec.kpis?.map(kpi => (isUnknown || spec.capped ? { ...kpi, value: '—', warn: false } : kpi)) ?? []

  const searched = useDeferredValue(query)
  const searchFields = searchKeys?.join('\n')
  const isServed = Boolean(server)
  const shown = useMemo(() => {
    if (isServed) return rows ?? []
    const found = rowsWith(rows ?? [], searched, searchFields?.split('\n') ?? [])
    return status === 'all' ? found : found.filter(row => textOf(Reflect.get(row, statusKey)) === status)
  }, [isServed, rows, searched, searchFields, status, statusKey])

  const naming = columns.find(({ strong }) => strong) ?? columns[0]
  const nameOf = (record: object) => textOf(Reflect.get(record, naming.key)) || title

  // Here an amount that is missing shows as such.
  const listed = useMemo(
    () =>
      columns.map(column =>
        isNumericType(column.type) && !column.render
          ? {
              ...column,
              value: (row: Row) => cellValue(column, row),
              render: (row: Row) => formatCell(column, row) || '—',
            }
          : column,
      ),
    [columns],
  )

  function report(): ReportSpec {
    const { sections = [], ...document } = tableReport.current?.() ?? { title }
    const statusLabel = statusOptions?.find(({ v }) => String(v) === status)?.l
    return {
      ...document,
      filters: [
        ...(spec.filters ?? []),
        [reportText(lang, 'status'), pickLang(statusLabel, lang) ?? ''],
        [reportText(lang, 'search'), query],
      ],
      sections: sections.map(section => ({ ...section, index: true })),
    }
  }

  const newRecord = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setForm({ initial: spec.prefill?.() })} className={look}>
      <Plus aria-hidden className="size-4" />
      {pickLang(spec.newLabel, lang) || reportText(lang, 'new')}
    </button>
  )
  // A click on a row does what its own button does.
  const edit = spec.rowActions?.find(({ key }) => key === 'edit')
  const hasActions = Boolean(spec.rowActions?.length || spec.onDelete)
  const opened = read && (rows?.find(({ id }) => id === read.id) ?? read)
  const told = [...listed, ...(spec.details ?? [])]
  const openRow = (row: Row) => {
    if (!edit || edit.show?.(row) === false) setRead(row)
    else edit.onClick(row, { edit: () => setForm({ row }) })
  }

  return (
    <ListPage
      id={id}
      title={title}
      subtitle={subtitle}
      // What makes records all at once stands where one is made by hand.
      actions={
        !spec.notEnabled &&
        (canCreate ? newRecord(`${id}-new`, spec.isSecond ? secondaryBtnCls : primaryBtnCls) : spec.extraToolbar)
      }
      notices={
        <>
          {spec.notEnabled && (
            <Notice missing tone="warn" testId={`${id}-notenabled`}>
              {reportText(lang, 'not_enabled')}
              <b dir="ltr">{spec.sqlFile}</b>
            </Notice>
          )}
          {spec.banner}
        </>
      }
      figures={
        !spec.notEnabled &&
        kpis.length > 0 && (
          <div className="flex flex-wrap items-stretch gap-1.5">
            <BriefNotices value>{spec.besideFigures}</BriefNotices>
            <div className="min-w-0 grow basis-md">
              <FigureRow items={kpis} />
            </div>
          </div>
        )
      }
      onRetry={spec.notEnabled ? undefined : retry}
    >
      {!spec.notEnabled && (
        <>
          <ReportToolbar
            controls={
              <>
                {searchFields && (
                  <SearchBox testId={`${id}-search`} value={query} onChange={typed => seek({ query: typed })} />
                )}
                {statusOptions && (
                  <StatusFilter
                    testId={`${id}-status`}
                    options={statusOptions}
                    status={status}
                    onStatus={next => seek({ status: next })}
                  />
                )}
              </>
            }
            output={
              <>
                {canCreate && spec.extraToolbar}
                {exportName && (
                  <ReportButtons
                    report={report}
                    exportAll={server?.readAll}
                    exportName={exportName}
                    disabled={partial}
                    testIds={{ print: `${id}-print`, xlsx: `${id}-xlsx`, csv: `${id}-export` }}
                  />
                )}
              </>
            }
          />
          <ReportTable
            id={id}
            columns={listed}
            rows={shown}
            partial={partial}
            serverPage={server}
            pageSize={server?.size}
            hideTotals={spec.capped}
            totalWhere={spec.totalWhere}
            title={title}
            subtitle={subtitle}
            empty={isUnknown ? t('ss_loading') : undefined}
            first={
              !isUnknown &&
              !rows?.length &&
              !(server && (query || status !== 'all')) && {
                text: pickLang(spec.emptyText ?? { ar: 'لا توجد سجلات.', en: 'No records yet.' }, lang),
                hint: pickLang(spec.belongs, lang),
                action: canCreate && newRecord(`${id}-first`, secondaryBtnCls),
              }
            }
            onRowClick={edit || spec.details ? openRow : undefined}
            rowClass={spec.rowClass}
            rowActions={
              hasActions
                ? row => (
                    <CrudRowActions
                      id={id}
                      row={row}
                      actions={spec.rowActions ?? []}
                      onEdit={() => setForm({ row })}
                      onDelete={!spec.canDelete || spec.canDelete(row) ? spec.onDelete : undefined}
                    />
                  )
                : undefined
            }
            noExport
            specRef={tableReport}
          />
        </>
      )}

      {opened && (
        <RecordDetails
          columns={[...told, ...fieldColumns(spec.fields, opened, lang, told)]}
          row={opened}
          onClose={() => setRead(undefined)}
        />
      )}
      {form && (
        <CrudForm
          id={id}
          title={
            form.row
              ? `${t('edit')}: ${apart(nameOf(form.row))}`
              : pickLang(spec.newLabel, lang) || `${reportText(lang, 'new')}: ${title}`
          }
          fields={spec.fields}
          initial={form.row ?? form.initial}
          row={form.row}
          validate={spec.validate}
          waits={partial}
          foot={spec.formFoot}
          onSave={(entered, row) => spec.onSave(recordOf(spec.fields, entered), row, entered)}
          nameOf={nameOf}
          onClose={() => setForm(undefined)}
        />
      )}
    </ListPage>
  )
}

/** The rows that hold a text in one of some fields. */
function rowsWith<Row extends object>(rows: Row[], text: string, fields: string[]): Row[] {
  const wanted = plain(text.trim())
  if (!wanted) return rows
  return rows.filter(row => fields.some(field => plain(textOf(Reflect.get(row, field))).includes(wanted)))
}

interface StatusFilterProps {
  testId: string
  options: CrudOption[]
  status: string
  onStatus: (status: string) => void
}

function StatusFilter({ testId, options, status, onStatus }: StatusFilterProps) {
  const { lang } = useLanguage()
  return (
    <select
      data-testid={testId}
      aria-label={reportText(lang, 'status')}
      value={status}
      onChange={({ target }) => onStatus(target.value)}
      className={`${inputCls} w-auto! min-w-0 max-w-44`}
    >
      <option value="all">{reportText(lang, 'all_statuses')}</option>
      {options.map(({ v, l }) => (
        <option key={v} value={v}>
          {pickLang(l, lang)}
        </option>
      ))}
    </select>
  )
}
