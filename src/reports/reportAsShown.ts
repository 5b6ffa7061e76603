import { mergeReportExtension } from '../foundation/paper/reportExtension'
import type { ReportSpec } from '../foundation/paper/reportSpec'

/**
 * The document of a report whose first section is a table on the screen. Who sorted, narrowed or grouped that table gets
 * it alone, as they see it; everybody else the whole report.
 */
export function reportAsShown(report: ReportSpec, table: (() => ReportSpec) | null): ReportSpec {
  const [built] = report.sections ?? []
  const [shown, ...groups] = table?.().sections ?? []
  const untouched =
    !shown || (groups.length === 0 && shown.rows === built.rows && shown.columns?.length === built.columns?.length)
  return untouched ? report : mergeReportExtension(report, table)
}
