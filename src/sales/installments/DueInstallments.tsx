import { useMemo } from 'react'
import type { TakeStep } from '../../foundation/backend/lostAnswers'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { TwoLines } from '../../foundation/kit/TwoLines'
import { inputCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { CollectForm } from './CollectForm'
import type { DueFilter } from './installmentSteps'
import type { DueInstallment } from './jsonColumns'
import { INSTALLMENT_STATUS_TEXT, installmentText } from './texts'

const FILTERS: DueFilter[] = ['open', 'soon', 'overdue']

interface DueInstallmentsProps {
  /** A page of them; the count is null until they were read. */
  due: {
    rows: DueInstallment[]
    count: number | null
    error: unknown
    retry: () => void
    page: number
    setPage: (page: number) => void
  }
  pageSize: number
  filter: DueFilter
  onFilter: (filter: DueFilter) => void
  /** Takes a step, and shows what came of it. */
  take: TakeStep
  /** Takes a receipt back, where the user may. */
  onTakeBack?: (receipt: string) => Promise<unknown>
}

/** What customers have yet to pay, and where it is collected. */
export function DueInstallments({ due, pageSize, filter, onFilter, take, onTakeBack }: DueInstallmentsProps) {
  const { t, lang } = useLanguage()
  const columns = useMemo(() => dueColumns(lang), [lang])
  return (
    <section className="grid grid-cols-1 gap-3">
      <h2 className="font-semibold text-base text-slate-900">{installmentText(lang, 'to_collect')}</h2>
      {due.error && due.count === null ? (
        <NotLoaded id="inst" onRetry={due.retry} />
      ) : (
        <ReportTable
          id="inst"
          noExport
          pageSize={pageSize}
          columns={columns}
          rows={due.rows}
          serverPage={{ total: due.count ?? 0, page: due.page, setPage: due.setPage }}
          empty={due.count === null ? t('ss_loading') : installmentText(lang, 'none')}
          rowClass={({ status }) => (status === 'overdue' ? 'bg-rose-50' : undefined)}
          toolbar={
            <select
              data-testid="inst-filter"
              aria-label={installmentText(lang, 'show')}
              value={filter}
              onChange={({ target }) => onFilter(FILTERS.find(one => one === target.value) ?? 'open')}
              className={`${inputCls} sm:w-56`}
            >
              {FILTERS.map(one => (
                <option key={one} value={one}>
                  {installmentText(lang, one)}
                </option>
              ))}
            </select>
          }
          rowActions={row => <CollectForm key={row.remaining} due={row} take={take} onTakeBack={onTakeBack} />}
        />
      )}
    </section>
  )
}

const dueColumns = (lang: Lang): ReportColumn<DueInstallment>[] => [
  {
    key: 'customer_name',
    label: installmentText(lang, 'customer'),
    noSort: true,
    card: 'name',
    text: ({ customer_name, plan_number, seq }) => `${customer_name} — ${plan_number} · #${seq}`,
    render: ({ customer_name, plan_number, seq }) => (
      <TwoLines main={customer_name} more={ltr(`${plan_number} · #${seq}`)} />
    ),
  },
  { key: 'due_date', label: installmentText(lang, 'due'), type: 'date', ltr: true, noSort: true },
  { key: 'amount', label: installmentText(lang, 'installment'), type: 'money', noSort: true, card: 'none' },
  { key: 'remaining', label: installmentText(lang, 'remaining'), type: 'money', strong: true, noSort: true },
  { ...statusColumn(INSTALLMENT_STATUS_TEXT, lang), noSort: true, card: 'plain' },
]
