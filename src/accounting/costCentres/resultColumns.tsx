import { formatValue, type ReportColumn } from '../../foundation/lists/table/columns'
import type { Translate } from '../../foundation/text/language'
import type { Result } from './costCentreProfit'

const Net = ({ net }: Pick<Result, 'net'>) => (
  <span className={`font-semibold ${net < 0 ? 'text-rose-700' : 'text-emerald-700'}`}>{formatValue('money', net)}</span>
)

/** What somebody earned, in the same columns for centres and branches. */
export const resultColumns = <Row extends Result>(t: Translate): ReportColumn<Row>[] => [
  { key: 'revenue', label: t('cc_revenue'), type: 'money', total: 'sum' },
  { key: 'expenses', label: t('cc_expenses'), type: 'money', total: 'sum' },
  { key: 'payroll', label: t('cc_payroll'), type: 'money', total: 'sum' },
  {
    key: 'net',
    label: t('cc_net'),
    type: 'money',
    total: 'sum',
    value: row => row.net,
    render: row => <Net net={row.net} />,
  },
]
