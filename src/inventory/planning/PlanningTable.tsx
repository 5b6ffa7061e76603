import type { ComponentProps, ReactNode } from 'react'
import { tabName } from '../../foundation/access/tabs'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { useLanguage } from '../../foundation/text/language'
import { planningText } from './texts'

type PlanningTableProps<Row extends object> = ComponentProps<typeof ReportTable<Row>> & {
  tab: 'replenish' | 'abc' | 'perf'
  /** What can be done with all of it. */
  actions?: ReactNode
  notice?: ReactNode
}

/** A list of the plan below what it is and how it comes about. */
export function PlanningTable<Row extends object>({ tab, actions, notice, ...table }: PlanningTableProps<Row>) {
  const { lang } = useLanguage()
  const title = tabName('scm', tab, lang)
  return (
    <>
      <PageHeading title={title} actions={actions} />
      <p className="text-sm text-slate-600">{planningText(lang, `${tab}_hint`)}</p>
      {notice}
      <ReportTable title={title} empty={planningText(lang, 'no_data')} {...table} />
    </>
  )
}
