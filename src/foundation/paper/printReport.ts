import { openPrintWindow, openWindow, printInWindow, type WindowSize } from './printWindow'
import { reportSpecHtml, reportSpecsHtml } from './reportHtml'
import type { ReportSpec } from './reportSpec'

/** Prints a report; false when the browser refused the window. */
export const printReportSpec = (spec: ReportSpec, size?: WindowSize): boolean =>
  openPrintWindow(reportSpecHtml(spec), size)

export const printReportSpecs = (specs: ReportSpec[], title?: string, size?: WindowSize): boolean =>
  specs.length > 0 && openPrintWindow(reportSpecsHtml(specs, title), size)

/** Prints a report that takes a while to make: browsers open windows only in answer to the click itself. */
export async function printWhenReady(report: () => Promise<ReportSpec>): Promise<void> {
  const opened = openWindow()
  if (!opened) return
  try {
    printInWindow(opened, reportSpecHtml(await report()))
  } catch (error) {
    opened.close()
    throw error
  }
}
