import { openPrintWindow, type WindowSize } from './printWindow'
import { reportSpecHtml, reportSpecsHtml } from './reportHtml'
import type { ReportSpec } from './reportSpec'

/** Prints a report; false when the browser refused the window. */
export const printReportSpec = (spec: ReportSpec, size?: WindowSize): boolean =>
  openPrintWindow(reportSpecHtml(spec), size)

export const printReportSpecs = (specs: ReportSpec[], title?: string, size?: WindowSize): boolean =>
  specs.length > 0 && openPrintWindow(reportSpecsHtml(specs, title), size)
