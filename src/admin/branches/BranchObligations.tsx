import { Banknote, CalendarClock, CalendarX, Repeat } from 'lucide-react'
import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { BranchObligation, BranchObligationPayment } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { showToast } from '../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField, FormValues } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatAmount, formatInt, num, SAR, textOf } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import { type ListedObligation, obligationSummary } from './dueDates'
import { ObligationPayDialog, type ObligationPayment } from './ObligationPayDialog'
import { branchLabel, type Chip, chipColumn, isBlank, useBranchField, useBranchTable, useManaging } from './registers'
import { TakeBackDialog } from './TakeBackDialog'
import { branchText } from './texts'
import { BRANCH_VOCAB, SQL_BRANCH_OPERATIONS } from './vocabulary'

/** Rent and bills that come again, and their payment. */
export function BranchObligations() {
  const today = todayISO()
  const { lang } = useLanguage()
  const { actorName } = useWorkspace()
  const { canManage, editing } = useManaging<ListedObligation>()
  const { exists, rows: obligations, ...source } = useBranchTable('branch_obligations')
  const payments = useBranchTable('branch_obligation_payments')
  const branch = useBranchField()
  const [paying, setPaying] = useState<BranchObligation>()
  const [takingBack, setTakingBack] = useState<BranchObligationPayment>()

  const summary = useMemo(
    () => obligationSummary(obligations, payments.rows, today),
    [obligations, payments.rows, today],
  )
  const lastPayments = useMemo(() => latestPayments(payments.rows), [payments.rows])
  const fields = useMemo(
    () => [branch.field, ...OBLIGATION_FIELDS] satisfies CrudField<ListedObligation>[],
    [branch.field],
  )
  const columns = useMemo(() => [branch.column, ...obligationColumns(lang)], [branch.column, lang])

  /** Shows what a step made of the obligation and its payment. */
  async function take(
    step: () => PromiseLike<{
      data: { obligation: BranchObligation; payment: BranchObligationPayment } | null
      error: unknown
    }>,
    done: 'paid' | 'payment_taken_back',
  ) {
    const changed = await source.changeRow(async () => {
      const { data, error } = await step()
      if (error || !data) throw error
      payments.takeRows([data.payment])
      return data.obligation
    })
    if (changed) showToast(branchText(lang, done), 'success')
    return changed
  }
  const pay = ({ id, next_due }: BranchObligation, payment: ObligationPayment) =>
    take(
      () =>
        supabase.rpc('pay_obligation', {
          p_id: payment.id,
          p_obligation: id,
          p_due: next_due,
          p_amount: payment.amount,
          p_paid_on: payment.paid_on,
          p_method: payment.method,
          p_by: actorName,
          p_vat_rate: payment.vatRate,
        }),
      'paid',
    )

  const late = summary.overdue.length
  return (
    <>
      <CrudListScreen
        id="br-obl"
        title={{ ar: 'الالتزامات الدورية للفروع', en: 'Recurring branch obligations' }}
        subtitle={{
          ar: 'الإيجار والكهرباء والمياه والإنترنت وغيرها. تنبيه قبل الاستحقاق، والسداد يسجل مصروفًا على مركز تكلفة الفرع وينقل التاريخ إلى الأمام.',
          en: 'Rent, electricity, water, internet and more. Alerts before they fall due; paying books an expense on the branch cost centre and moves the date forward.',
        }}
        belongs={{
          ar: 'أضف الإيجار والكهرباء وما يتكرر دفعه ليظهر قبل موعده.',
          en: 'Add rent, electricity and whatever is paid again and again. It shows before it is due.',
        }}
        newLabel={{ ar: 'التزام جديد', en: 'New obligation' }}
        notEnabled={exists === false}
        sqlFile={SQL_BRANCH_OPERATIONS}
        {...listState(source)}
        kpis={[
          {
            id: 'overdue',
            icon: CalendarX,
            label: branchText(lang, 'overdue'),
            value: formatInt(late),
            warn: late > 0,
          },
          {
            id: 'due',
            icon: CalendarClock,
            label: branchText(lang, 'due_soon'),
            value: formatInt(summary.due.length),
          },
          { id: 'load', icon: Repeat, label: branchText(lang, 'monthly_load'), value: SAR(summary.monthlyLoad) },
          { id: 'paid', icon: Banknote, label: branchText(lang, 'paid_year'), value: SAR(summary.paidYear) },
        ]}
        canCreate={canManage}
        fields={fields}
        validate={checkObligation}
        rows={summary.rows}
        columns={columns}
        searchKeys={['title', 'vendor', 'account_no']}
        exportName="branch-obligations"
        rowActions={
          canManage
            ? [
                {
                  key: 'pay',
                  label: { ar: 'سداد', en: 'Pay' },
                  show: ({ state }) => 'days' in state,
                  onClick: setPaying,
                },
                ...editing,
                {
                  key: 'takeback',
                  label: branchText(lang, 'take_back_payment'),
                  more: true,
                  show: ({ id }) => lastPayments.has(id),
                  onClick: ({ id }) => setTakingBack(lastPayments.get(id)),
                },
              ]
            : []
        }
        onSave={(entered, row) => {
          const obligation = { ...entered, amount: entered.amount ?? 0, remind_days: entered.remind_days ?? 0 }
          // Somebody may have paid it since the form was opened.
          return row ? source.updateRow(row.id, obligation) : source.insertRow(obligation)
        }}
      />
      {paying && (
        <ObligationPayDialog
          ob={paying}
          branch={branchLabel(branch.branches, paying.branch_id)}
          onConfirm={payment => pay(paying, payment)}
          onClose={() => setPaying(undefined)}
        />
      )}
      {takingBack && (
        <TakeBackDialog
          title={branchText(lang, 'take_back_payment')}
          text={fillTemplate(branchText(lang, 'payment_goes_back'), {
            date: ltr(takingBack.due_date),
            amount: SAR(takingBack.amount),
          })}
          onConfirm={() =>
            take(() => supabase.rpc('take_back_obligation_payment', { p_id: takingBack.id }), 'payment_taken_back')
          }
          onClose={() => setTakingBack(undefined)}
        />
      )}
    </>
  )
}

/** The payment of each obligation that can be taken back: that of its latest cycle. */
function latestPayments(payments: readonly BranchObligationPayment[]) {
  const latest = new Map<string, BranchObligationPayment>()
  for (const payment of payments) {
    const known = latest.get(payment.obligation_id)
    if (!payment.taken_back_at && (!known || payment.due_date > known.due_date))
      latest.set(payment.obligation_id, payment)
  }
  return latest
}

function checkObligation({ title, next_due, end_date, remind_days }: FormValues) {
  if (isBlank(title)) return { ar: 'أدخل العنوان.', en: 'Enter a title.' }
  if (end_date && textOf(end_date) < textOf(next_due))
    return { ar: 'تاريخ الانتهاء قبل الاستحقاق القادم.', en: 'End date is before the next due date.' }
  if (!Number.isInteger(num(remind_days)) || num(remind_days) < 0)
    return { ar: 'أيام التذكير عدد صحيح، 0 أو أكثر.', en: 'The days of the reminder are a whole number, 0 or more.' }
  return null
}

const KIND = { ar: 'النوع', en: 'Kind' }
const TITLE = { ar: 'العنوان', en: 'Title' }
const REPEATS = { ar: 'التكرار', en: 'Repeats' }

const OBLIGATION_FIELDS = [
  {
    key: 'kind',
    label: KIND,
    type: 'select',
    required: true,
    options: optionsOf(BRANCH_VOCAB.obl),
    default: 'rent',
  },
  { key: 'title', label: TITLE, required: true },
  { key: 'vendor', label: { ar: 'المورد / المؤجر', en: 'Vendor / lessor' } },
  { key: 'account_no', label: { ar: 'رقم الحساب / العقد', en: 'Account / contract no.' } },
  { key: 'amount', label: { ar: 'المبلغ المعتاد', en: 'Usual amount' }, type: 'number', required: true },
  {
    key: 'amount_varies',
    type: 'yes_no',
    default: false,
    label: { ar: 'المبلغ متغير (فاتورة استهلاك)', en: 'Amount varies (usage bill)' },
  },
  {
    key: 'frequency',
    label: REPEATS,
    type: 'select',
    required: true,
    options: optionsOf(BRANCH_VOCAB.freq),
    default: 'monthly',
  },
  { key: 'next_due', label: { ar: 'الاستحقاق القادم', en: 'Next due date' }, type: 'date', required: true },
  { key: 'end_date', label: { ar: 'ينتهي في (كنهاية العقد)', en: 'Ends on (e.g. lease end)' }, type: 'date' },
  {
    key: 'remind_days',
    type: 'number',
    default: 7,
    label: { ar: 'ذكّرني قبل (أيام)', en: 'Remind me before (days)' },
  },
  {
    key: 'pay_method',
    label: { ar: 'الطريقة المعتادة', en: 'Usual method' },
    type: 'select',
    required: true,
    options: optionsOf(BRANCH_VOCAB.paid),
    default: 'bank',
  },
  { key: 'active', label: { ar: 'نشط', en: 'Active' }, type: 'yes_no', default: true },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
] satisfies CrudField<BranchObligation>[]

function stateChip({ state }: ListedObligation, lang: Lang): Chip {
  const days = (key: 'overdue_days' | 'due_days', count: number) =>
    fillCounts(branchText(lang, key), { n: formatInt(count) })
  switch (state.key) {
    case 'overdue':
      return { tone: 'risk', text: days('overdue_days', -state.days) }
    case 'due':
      return { tone: 'warn', text: state.days === 0 ? branchText(lang, 'due_today') : days('due_days', state.days) }
    case 'upcoming':
      return { tone: 'good', text: branchText(lang, 'upcoming') }
    default:
      return { text: branchText(lang, state.key) }
  }
}

const obligationColumns = (lang: Lang): ReportColumn<ListedObligation>[] => [
  { key: 'kind', label: KIND, text: ({ kind }) => BRANCH_VOCAB.obl[kind][lang] },
  { key: 'title', label: TITLE, strong: true },
  {
    key: 'amount',
    label: { ar: 'المبلغ (SAR)', en: 'Amount (SAR)' },
    type: 'money',
    card: 'figure',
    value: ({ amount }) => amount,
    render: ({ amount, amount_varies }) => ltr(`${formatAmount(amount)}${amount_varies ? ' ~' : ''}`),
  },
  { key: 'frequency', label: REPEATS, text: ({ frequency }) => BRANCH_VOCAB.freq[frequency][lang] },
  { key: 'next_due', label: { ar: 'الاستحقاق', en: 'Due' }, type: 'date' },
  chipColumn('state', { ar: 'الحالة', en: 'State' }, row => [stateChip(row, lang)]),
]
