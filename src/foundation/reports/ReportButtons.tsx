import { FileSpreadsheet, FileText, Printer } from 'lucide-react'
import { useState } from 'react'
import { secondaryBtnCls } from '../kit/theme'
import { showToast } from '../kit/toasts'
import { useLanguage } from '../text/language'
import { printReportSpec } from './printReport'
import { downloadReportCsv } from './reportCsv'
import type { ReportSpec } from './reportSpec'
import { downloadReportXlsx } from './styledWorkbook'
import { reportText } from './texts'

interface ReportButtonsProps {
  /** The report as it is on the screen. */
  report: () => ReportSpec
  /** Fetches the rows of the report, where the screen holds one page of them. */
  exportAll?: () => Promise<object[]>
  exportName?: string
  testIds: { print?: string; xlsx?: string; csv?: string }
}

const withRows = (spec: ReportSpec, rows: object[]): ReportSpec => {
  const [first, ...others] = spec.sections ?? []
  // Their totals are worked out anew; the screen may show none of its one page.
  return { ...spec, sections: [{ ...first, rows, totals: undefined }, ...others] }
}

/** Prints what a screen shows, and writes it as files. */
export function ReportButtons({ report, exportAll, exportName, testIds }: ReportButtonsProps) {
  const { lang } = useLanguage()
  const [busy, setBusy] = useState(false)

  async function produce(write: (spec: ReportSpec) => unknown) {
    setBusy(true)
    try {
      // Nothing is awaited without need: browsers open windows only in answer to the click itself.
      const rows = exportAll && (await exportAll().catch(() => null))
      if (rows !== null) await write(rows ? withRows(report(), rows) : report())
    } catch {
      showToast(reportText(lang, 'file_failed'))
    } finally {
      setBusy(false)
    }
  }

  return (
    <div className="flex gap-2" aria-busy={busy}>
      <button
        type="button"
        data-testid={testIds.print}
        onClick={() => produce(printReportSpec)}
        className={secondaryBtnCls}
      >
        <Printer aria-hidden className="size-4" />
        {reportText(lang, 'print')}
      </button>
      <button
        type="button"
        data-testid={testIds.xlsx}
        disabled={busy}
        onClick={() => produce(spec => downloadReportXlsx(spec, exportName))}
        className={secondaryBtnCls}
      >
        <FileSpreadsheet aria-hidden className="size-4" />
        Excel
      </button>
      <button
        type="button"
        data-testid={testIds.csv}
        disabled={busy}
        onClick={() => produce(spec => downloadReportCsv(spec, exportName))}
        className={secondaryBtnCls}
      >
        <FileText aria-hidden className="size-4" />
        CSV
      </button>
    </div>
  )
}
