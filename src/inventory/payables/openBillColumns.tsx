import { Badge } from '../../foundation/kit/Badge'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { fillCounts } from '../../foundation/text/fillCounts'
import type { Lang } from '../../foundation/text/language'
import type { PayableBill } from '../jsonColumns'
import { BILL_STATUSES, payablesText, statementText } from './texts'

/** "Overdue · 12 d" */
function statusText({ status, daysOverdue }: PayableBill, lang: Lang): string {
  const text = BILL_STATUSES[status][lang]
  return daysOverdue > 0 ? `${text} · ${fillCounts(payablesText(lang, 'days'), { n: daysOverdue })}` : text
}

export const openBillColumns = (lang: Lang): ReportColumn<PayableBill>[] => [
  {
    key: 'number',
    label: payablesText(lang, 'num'),
    ltr: true,
    card: 'plain',
    noSort: true,
    text: ({ number }) => number || statementText(lang, 'opened'),
  },
  { key: 'supplier', label: payablesText(lang, 'sup'), card: 'name', noSort: true },
  { key: 'due', label: payablesText(lang, 'due'), type: 'date', ltr: true, noSort: true },
  { key: 'remaining', label: payablesText(lang, 'rem'), type: 'money', strong: true, noSort: true },
  {
    key: 'status',
    label: payablesText(lang, 'st'),
    card: 'plain',
    noSort: true,
    text: bill => statusText(bill, lang),
    render: bill => <Badge tone={BILL_STATUSES[bill.status].tone} text={statusText(bill, lang)} />,
  },
]
