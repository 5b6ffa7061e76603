import { Printer } from 'lucide-react'
import { type ReactNode, useContext, useState } from 'react'
import { showToast } from '../../kit/notices/toasts'
import { PopupMenu } from '../../kit/PopupMenu'
import { menuItemCls, secondaryBtnCls } from '../../kit/theme'
import { printWhenReady } from '../../paper/printWhenReady'
import { MOST_PRINTED_ROWS, reportSpecHtml } from '../../paper/reportHtml'
import type { ReportSpec } from '../../paper/reportSpec'
import { downloadReportCsv } from '../../sheets/reportCsv'
import { downloadReportXlsx } from '../../sheets/styledWorkbook'
import { fillCounts } from '../../text/fillCounts'
import { useLanguage } from '../../text/language'
import { formatInt } from '../../text/numbers'
import { reportText } from '../texts'
import { OutputFolded } from './ReportToolbar'

interface ReportButtonsProps {
  /** The report as it is on the screen. */
  report: () => ReportSpec
  /** What a CSV file holds, where it doesn't follow the options of the screen. */
  plainReport?: () => ReportSpec
  /** Fetches the rows of the report, where the screen holds one page of them; on paper only as many as are asked for. */
  exportAll?: (most?: number) => Promise<object[]>
  /** How many rows there are, where they can be too many to fetch. */
  total?: number
  /** The name of its files, which can follow what the report holds. */
  exportName?: string | ((spec: ReportSpec) => string)
  /** There is nothing to write. */
  disabled?: boolean
  testIds: { print?: string; xlsx?: string; csv?: string }
}

const withRows = (spec: ReportSpec, rows: object[]): ReportSpec => {
  const [first, ...others] = spec.sections ?? []
  // Their totals are worked out anew; the screen may show none of its one page.
  return { ...spec, sections: [{ ...first, rows, totals: undefined }, ...others] }
}

/** Prints what a screen shows, and writes it as files. */
export function ReportButtons({
  report,
  plainReport,
  exportAll,
  total = 0,
  exportName,
  disabled = false,
  testIds,
}: ReportButtonsProps) {
  const { lang } = useLanguage()
  const folded = useContext(OutputFolded)
  const [busy, setBusy] = useState(false)

  const nameOf = (spec: ReportSpec) => (typeof exportName === 'function' ? exportName(spec) : exportName)

  /** The report with its rows. Where some are missing, it says so. */
  function withFetched(rows: object[]): ReportSpec {
    const spec = withRows(report(), rows)
    if (rows.length >= total) return spec
    const note = fillCounts(reportText(lang, 'first_of_all'), {
      shown: formatInt(rows.length),
      total: formatInt(total),
    })
    showToast(note, 'info')
    return { ...spec, notes: [note, ...(spec.notes ?? [])] }
  }

  /** Null where its rows couldn't be read, as the screen has told. */
  async function complete(most?: number): Promise<ReportSpec | null> {
    const rows = exportAll && (await exportAll(most).catch(() => null))
    return rows === null ? null : rows ? withFetched(rows) : report()
  }

  const printed = () =>
    printWhenReady(async () => {
      const spec = await complete(MOST_PRINTED_ROWS)
      return spec && reportSpecHtml(spec)
    })

  async function write(file: (spec: ReportSpec) => unknown) {
    const spec = await complete()
    if (spec) await file(spec)
  }

  async function produce(output: () => Promise<unknown>) {
    setBusy(true)
    try {
      await output()
    } catch {
      showToast(reportText(lang, 'file_failed'))
    } finally {
      setBusy(false)
    }
  }

  const button = (testId: string | undefined, label: ReactNode, output: () => Promise<unknown>, paper = false) => (
    <button
      type="button"
      data-testid={testId}
      disabled={disabled || (busy && !paper)}
      onClick={() => produce(output)}
      className={
        folded
          ? menuItemCls
          : 'inline-flex cursor-pointer items-center gap-2 px-3 py-2 transition-colors first:rounded-s-lg last:rounded-e-lg pointer-coarse:min-h-11 not-disabled:hover:bg-slate-50 disabled:cursor-not-allowed disabled:opacity-55'
      }
    >
      {label}
    </button>
  )

  const print = reportText(lang, 'print')
  const buttons = (
    <>
      {button(
        testIds.print,
        <>
          {!folded && <Printer aria-hidden className="size-4" />}
          {print}
        </>,
        printed,
        true,
      )}
      {button(testIds.xlsx, 'Excel', () => write(spec => downloadReportXlsx(spec, nameOf(spec))))}
      {button(testIds.csv, 'CSV', () => write(spec => downloadReportCsv(plainReport?.() ?? spec, nameOf(spec))))}
    </>
  )
  if (folded) {
    return (
      <PopupMenu
        testId={`${testIds.print}-menu`}
        label={`${print}, Excel, CSV`}
        face={<Printer aria-hidden className="size-4" />}
        look={`${secondaryBtnCls} gap-1! px-2.5!`}
      >
        {buttons}
      </PopupMenu>
    )
  }
  return (
    <div
      aria-busy={busy}
      className="inline-flex shrink-0 divide-x divide-slate-300 rounded-lg border border-slate-300 bg-white text-sm font-medium text-slate-700"
    >
      {buttons}
    </div>
  )
}
