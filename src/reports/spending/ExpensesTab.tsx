import { useImperativeHandle, useMemo, useRef } from 'react'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import type { ReportSpec } from '../../foundation/paper/reportSpec'
import { useLanguage } from '../../foundation/text/language'
import type { ExpensesFigures } from '../jsonColumns'
import { ReportFigures } from '../ReportFigures'
import { reportAsShown } from '../reportAsShown'
import type { ReportTabProps } from '../reportTab'
import { SectionTable } from '../SectionTable'
import { type ReportAnswer, useReport } from '../useReport'
import { expensesReport } from './expensesReport'
import { spendingText } from './texts'

/** What was spent in a period. */
export function ExpensesTab({ period, output }: ReportTabProps) {
  const expenses = useReport('expenses_report', period)
  return (
    <ReportFigures id="rep-expenses" report={expenses}>
      {answer => <Expenses {...answer} output={output} />}
    </ReportFigures>
  )
}

function Expenses({ figures, period, output }: ReportAnswer<ExpensesFigures> & Pick<ReportTabProps, 'output'>) {
  const { t, lang, tryText } = useLanguage()
  const report = useMemo(
    () => expensesReport({ lang, settings: reportSettings(), ...period, ...figures, nameOf: tryText }),
    [lang, tryText, period, figures],
  )
  const [categories, detail] = report.sections

  // The user shapes the detail alone; on paper the categories come before it.
  const table = useRef<() => ReportSpec>(null)
  useImperativeHandle(output, () => () => {
    const { sections = [], ...shown } = reportAsShown({ ...report, sections: [detail] }, table.current)
    return { ...shown, sections: [categories, ...sections] }
  })

  const empty = t('no_expenses_yet')
  return (
    <>
      <h2 className="font-semibold text-slate-900">{spendingText(lang, 'by_category')}</h2>
      <SectionTable id="rep-expenses-cats-table" rowKey="category" section={categories} empty={empty} />
      <h2 className="font-semibold text-slate-900">{spendingText(lang, 'detail')}</h2>
      <SectionTable
        id="rep-expenses-table"
        pageSize={50}
        section={detail}
        empty={empty}
        specRef={table}
        note={report.notes?.join(' ')}
      />
    </>
  )
}
