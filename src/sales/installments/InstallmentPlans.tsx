import { Banknote, CalendarClock, ListChecks } from 'lucide-react'
import { useMemo, useState } from 'react'
import { thenShow } from '../../foundation/backend/lostAnswers'
import type { Customer } from '../../foundation/backend/schema'
import { readServerPages, useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { Sort } from '../../foundation/lists/table/sorting'
import type { People } from '../../foundation/records/peopleFinder'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, num, SAR } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { RECURRING_MIGRATION } from '../recurring/labels'
import { DueInstallments } from './DueInstallments'
import {
  cancelPlan,
  createInstallmentPlan,
  type DueFilter,
  deletePlan,
  duePages,
  type PlanQuestion,
  planPages,
} from './installmentSteps'
import type { ListedPlan } from './jsonColumns'
import { validateInstallmentPlan } from './planFault'
import { planColumns, planFields } from './planRegister'
import { installmentText, PLAN_FAULT_TEXT, PLAN_STATUSES } from './texts'

const PAGE_SIZE = 20

interface InstallmentPlansProps {
  customers: People<Customer>
  /** Who works. */
  user?: string
  /** Takes a receipt back, where the user may. */
  onTakeBack?: (receipt: string) => Promise<unknown>
}

/** What customers pay bit by bit: the plans, and what is to be collected of them. */
export function InstallmentPlans({ customers, user = 'admin', onTakeBack }: InstallmentPlansProps) {
  const { lang } = useLanguage()
  const exist = [useTableExists('installment_plans'), useTableExists('installments')]
  const enabled = exist.every(Boolean)
  const [sought, setSought] = useState({ query: '', status: 'all' })
  const q = useTypedText(sought.query.trim()) ?? ''
  const [sort, onSort] = useState<Sort>()
  const question = useMemo((): PlanQuestion => ({ q, status: sought.status, sort }), [q, sought.status, sort])
  const plans = useServerPage(planPages, question, { size: PAGE_SIZE, enabled })
  const [filter, setFilter] = useState<DueFilter>('open')
  const due = useServerPage(duePages, filter, { size: PAGE_SIZE, enabled })
  const fields = useMemo(() => planFields(customers), [customers])
  const columns = useMemo(() => planColumns(lang), [lang])
  const sums = plans.summary

  const take = <Done,>(step: Promise<Done>): Promise<Done> =>
    thenShow(step, () => {
      plans.retry()
      due.retry()
    })

  return (
    <div data-testid="installments" className="grid grid-cols-1 gap-8">
      <CrudListScreen<ListedPlan>
        id="plans"
        title={{ ar: 'خطط التقسيط', en: 'Installment plans' }}
        subtitle={{
          ar: 'قسّم مبلغ فاتورة على دفعات بتواريخ محددة، وتابع المتأخر منها وحصّل كل قسط عند سداده.',
          en: 'Split an invoice into dated payments, follow what is late and collect each one as it is paid.',
        }}
        belongs={{
          ar: 'قسّم ما يدفعه العميل على دفعات لتتابع موعد كل منها.',
          en: 'Split what a customer pays into installments to follow when each is due.',
        }}
        newLabel={{ ar: 'خطة تقسيط', en: 'New plan' }}
        notEnabled={exist.includes(false)}
        sqlFile={RECURRING_MIGRATION}
        rows={plans.rows}
        loading={plans.count === null && !plans.error}
        onRetry={plans.error ? plans.retry : undefined}
        server={{
          size: PAGE_SIZE,
          total: plans.count ?? 0,
          page: plans.page,
          setPage: plans.setPage,
          totals: { total: sums?.total },
          sought,
          onSought: setSought,
          sort,
          onSort,
          readAll: () => readServerPages(planPages, question),
        }}
        kpis={[
          {
            id: 'plans-left',
            icon: Banknote,
            label: installmentText(lang, 'outstanding'),
            value: SAR(sums?.remaining),
          },
          {
            id: 'plans-late',
            icon: CalendarClock,
            label: installmentText(lang, 'late_ones'),
            value: formatInt(sums?.overdue),
            warn: Boolean(sums?.overdue),
          },
          {
            id: 'plans-active',
            icon: ListChecks,
            label: installmentText(lang, 'active_ones'),
            value: formatInt(sums?.active),
          },
        ]}
        fields={fields}
        prefill={() => ({ id: uid(), first_due: todayISO() })}
        validate={values => {
          const fault = validateInstallmentPlan(values)
          return fault && PLAN_FAULT_TEXT[fault]
        }}
        columns={columns}
        searchKeys={['number', 'customer_name', 'invoice_number']}
        statusKey="status"
        statusOptions={optionsOf(PLAN_STATUSES)}
        exportName="installment-plans"
        rowActions={[
          {
            key: 'cancel',
            label: { ar: 'إلغاء الخطة', en: 'Cancel plan' },
            show: ({ status }) => status === 'active',
            asks: true,
            onClick: plan => take(cancelPlan(plan)),
          },
        ]}
        onSave={(plan, _, { id }) => take(createInstallmentPlan({ ...plan, id, created_by: user }))}
        onDelete={plan => take(deletePlan(plan))}
        canDelete={({ paid, down_payment }) => paid === num(down_payment)}
      />
      {!exist.includes(false) && (
        <DueInstallments
          due={due}
          pageSize={PAGE_SIZE}
          filter={filter}
          onFilter={setFilter}
          take={take}
          onTakeBack={onTakeBack}
        />
      )}
    </div>
  )
}
