import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react'
import { ReportTable } from '../foundation/lists/table/ReportTable'
import type { ReportSection, ReportSpec } from '../foundation/paper/reportSpec'
import { reportAsShown } from './reportAsShown'
import type { BuiltReport } from './reportHead'
import type { ReportTabProps } from './reportTab'

interface TableProps {
  id: string
  rowKey?: string
  empty?: string
  /** What has to be said of the figures. */
  note?: ReactNode
  /** The other rows are on their way. */
  partial?: boolean
}

interface SectionTableProps extends TableProps {
  /** Memoised: its rows are sorted again whenever it is a new one. */
  section: ReportSection
  /** Takes the table's document, which the user can then shape. */
  specRef?: Ref<() => ReportSpec>
  pageSize?: number
}

/** A section of a report on the screen. The centre has the buttons that print it. */
export function SectionTable({ section, empty, note, specRef, ...table }: SectionTableProps) {
  const { columns = [], rows = [], totals, totalWhere } = section
  return (
    <ReportTable
      {...table}
      columns={columns}
      rows={rows}
      totalWhere={totalWhere}
      hideTotals={totals === false}
      empty={section.empty ?? empty}
      toolbar={
        note && (
          <p
            data-own-line
            className="order-1 min-w-40 grow basis-0 text-slate-600 text-sm leading-6 max-sm:basis-full max-sm:text-xs max-sm:leading-5"
          >
            {note}
          </p>
        )
      }
      index
      noExport
      optionsOnly={Boolean(specRef)}
      specRef={specRef}
    />
  )
}

interface MainTableProps extends TableProps, Pick<ReportTabProps, 'output'> {
  report: BuiltReport
}

/** A report whose first section is what the screen shows of it. */
export function MainTable({ report, output, ...table }: MainTableProps) {
  const shown = useRef<() => ReportSpec>(null)
  useImperativeHandle(output, () => () => reportAsShown(report, shown.current))
  return <SectionTable {...table} section={report.sections[0]} specRef={shown} />
}
