import { ArrowDownLeft, ArrowUpRight, CalendarClock, Undo2 } from 'lucide-react'
import { useMemo } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { BankAccount, Cheque, Customer, Supplier } from '../../foundation/backend/schema'
import { sharedTables, useSharedTable } from '../../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { Badge } from '../../foundation/kit/Badge'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { type CrudRowAction, EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type People, peopleFinder } from '../../foundation/records/peopleFinder'
import { statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { canMoveCheque, chequeSummary, chequeUrgency, validateCheque } from './cheques'
import { CHEQUE_DIRECTIONS, CHEQUE_ERRORS, CHEQUE_STATUSES, CHEQUE_URGENCIES, chequeText } from './texts'

interface ChequesPanelProps {
  customers: People<Customer>
  suppliers: People<Supplier>
  /** Who writes cheques down and moves them on. */
  user: string
  /** Whether he may take money back that a cheque had brought or paid. */
  canTakeBack: boolean
  today?: string
}

const SQL_CHEQUES = '20261016400000_cheques.sql'

/** Cheques of customers and for suppliers, until their money has moved. */
export function ChequesPanel({ customers, suppliers, user, canTakeBack, today = todayISO() }: ChequesPanelProps) {
  const { lang } = useLanguage()
  const {
    exists,
    rows: cheques,
    ...source
  } = useOptionalTenantTable('cheques', { orderBy: 'due_date', ascending: true })
  const summary = useMemo(() => chequeSummary(cheques, today), [cheques, today])
  const columns = useMemo(() => chequeColumns(today, lang), [today, lang])
  const { rows: accounts } = useSharedTable('bank_accounts')
  const fields = useMemo(() => chequeFields(customers, suppliers, accounts), [customers, suppliers, accounts])

  async function move({ id, status }: Cheque, p_status: Cheque['status']) {
    let booked: number | undefined
    const moved = await source.changeRow(async () => {
      const { data, error } = await supabase.rpc('move_cheque', { p_id: id, p_status, p_by: user, p_seen: status })
      if (error) throw error
      const { cheque, movement } = data
      booked = movement?.amount
      if (movement) sharedTables.cashbox.actions.takeRows([movement])
      return cheque
    })
    if (!moved) return
    if (booked === undefined) showToast(chequeText(lang, 'moved'), 'info')
    else showToast(chequeText(lang, 'booked') + SAR(Math.abs(booked)), 'success')
  }

  const step = (
    key: string,
    to: Cheque['status'],
    label: CrudRowAction<Cheque>['label'],
    of?: Cheque['direction'],
  ): CrudRowAction<Cheque> => ({
    key,
    label,
    onClick: cheque => move(cheque, to),
    show: cheque =>
      canMoveCheque(cheque, to) && (!of || cheque.direction === of) && (cheque.status !== 'cleared' || canTakeBack),
  })

  return (
    <CrudListScreen
      id="cheques"
      title={{ ar: 'الشيكات', en: 'Cheques' }}
      subtitle={{
        ar: 'تابع الشيكات المستلمة من العملاء والصادرة للموردين بتواريخ استحقاقها. عند تحصيل أو صرف الشيك يُسجَّل المبلغ تلقائيًا في الصندوق وحساب العميل أو المورد.',
        en: 'Follow cheques received from customers and issued to suppliers by due date. Clearing a cheque books the cash and updates the customer or supplier account.',
      }}
      belongs={{
        ar: 'سجّل الشيكات الواردة والصادرة لتتابع موعد كل منها.',
        en: 'Record the cheques that you receive and issue to follow when each is due.',
      }}
      newLabel={{ ar: 'شيك جديد', en: 'New cheque' }}
      notEnabled={exists === false}
      sqlFile={SQL_CHEQUES}
      {...listState(source)}
      banner={
        summary.urgentCount > 0 && (
          <Notice tone="warn" testId="cheques-urgent">
            {fillCounts(chequeText(lang, 'urgent'), { n: summary.urgentCount })}
          </Notice>
        )
      }
      kpis={[
        { id: 'in', icon: ArrowDownLeft, label: chequeText(lang, 'in_open'), value: SAR(summary.inAmount) },
        { id: 'out', icon: ArrowUpRight, label: chequeText(lang, 'out_open'), value: SAR(summary.outAmount) },
        {
          id: 'u',
          icon: CalendarClock,
          label: chequeText(lang, 'due_soon'),
          value: summary.urgentCount,
          warn: summary.urgentCount > 0,
        },
        { id: 'b', icon: Undo2, label: chequeText(lang, 'bounced_ones'), value: summary.bounced },
      ]}
      fields={fields}
      prefill={() => ({ direction: 'in', issue_date: today, due_date: today })}
      validate={(values, row) => {
        const fault = validateCheque(values, cheques, row?.id)
        return fault && CHEQUE_ERRORS[fault]
      }}
      rows={cheques}
      columns={columns}
      searchKeys={['cheque_no', 'party_name', 'bank_name', 'ref_invoice']}
      statusKey="status"
      statusOptions={optionsOf(CHEQUE_STATUSES)}
      exportName="cheques"
      rowActions={[
        { ...EDIT_ACTION, show: ({ status }) => status === 'pending' },
        step('dep', 'deposited', { ar: 'إيداع بالبنك', en: 'Deposit' }),
        step('clr', 'cleared', { ar: 'تحصيل', en: 'Clear' }, 'in'),
        step('pay', 'cleared', { ar: 'صرف', en: 'Cleared' }, 'out'),
        step('bnc', 'bounced', { ar: 'مرتجع', en: 'Bounced' }),
        step('agn', 'pending', { ar: 'إعادة التقديم', en: 'Present again' }),
        { ...step('cxl', 'cancelled', { ar: 'إلغاء', en: 'Cancel' }), asks: chequeText(lang, 'cancel_is_final') },
      ]}
      onSave={({ direction, cheque_no, bank_name, ...cheque }, row) =>
        row
          ? source.updateRow(row.id, cheque)
          : source.insertRow({ ...cheque, direction, cheque_no, bank_name, created_by: user })
      }
      onDelete={({ id }) => source.deleteRow(id)}
      canDelete={({ status }) => status === 'pending' || status === 'cancelled'}
    />
  )
}

/** Money goes to the account of whoever is named, so the known ones are proposed. */
function chequeFields(
  customers: ChequesPanelProps['customers'],
  suppliers: ChequesPanelProps['suppliers'],
  accounts: readonly BankAccount[],
) {
  const parties = { in: peopleFinder(customers).suggest, out: peopleFinder(suppliers).suggest }
  return [
    {
      key: 'direction',
      label: { ar: 'النوع', en: 'Type' },
      type: 'select',
      required: true,
      readOnlyOnEdit: true,
      options: [
        { v: 'in', l: { ar: 'مستلم من عميل', en: 'Received from customer' } },
        { v: 'out', l: { ar: 'صادر لمورد', en: 'Issued to supplier' } },
      ],
    },
    {
      key: 'party_name',
      idKey: 'party_id',
      label: { ar: 'الطرف (عميل / مورد)', en: 'Party' },
      required: true,
      suggest: (text, { direction }) => parties[direction === 'out' ? 'out' : 'in'](text),
    },
    { key: 'cheque_no', label: { ar: 'رقم الشيك', en: 'Cheque no.' }, required: true, readOnlyOnEdit: true },
    { key: 'bank_name', label: { ar: 'البنك', en: 'Bank' }, readOnlyOnEdit: true },
    {
      key: 'terminal',
      label: { ar: 'حسابنا البنكي', en: 'Our bank account' },
      type: 'select',
      required: true, // as on vouchers
      options: accounts.map(({ bank_name }) => ({ v: bank_name, l: bank_name })),
      hidden: () => accounts.length < 2,
    },
    { key: 'amount', label: { ar: 'المبلغ', en: 'Amount' }, type: 'number', required: true },
    { key: 'issue_date', label: { ar: 'تاريخ الإصدار', en: 'Issue date' }, type: 'date' },
    { key: 'due_date', label: { ar: 'تاريخ الاستحقاق', en: 'Due date' }, type: 'date', required: true },
    { key: 'ref_invoice', label: { ar: 'رقم الفاتورة المرتبطة', en: 'Related invoice' } },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<Cheque>[]
}

const URGENCY_CLS = { overdue: 'text-rose-700', due: 'text-orange-700', soon: 'text-amber-700' }

function DueDate({ cheque, today }: { cheque: Cheque; today: string }) {
  const { lang } = useLanguage()
  const urgency = chequeUrgency(cheque, today)
  return (
    <>
      {cheque.due_date}
      {(urgency === 'overdue' || urgency === 'due' || urgency === 'soon') && (
        <span dir="auto" className={`block text-xs ${URGENCY_CLS[urgency]}`}>
          {pickLang(CHEQUE_URGENCIES[urgency], lang)}
        </span>
      )}
    </>
  )
}

/** Our own are drawn on one of our accounts. */
const drawnOn = ({ direction, bank_name, terminal }: Omit<Cheque, 'cheque_no'>) =>
  bank_name || (direction === 'out' && terminal)

const chequeColumns = (today: string, lang: Lang): ReportColumn<Cheque>[] => [
  {
    key: 'cheque_no',
    label: { ar: 'الشيك', en: 'Cheque' },
    strong: true,
    card: 'plain',
    text: cheque => [cheque.cheque_no, drawnOn(cheque)].filter(Boolean).join(' — '),
    render: ({ cheque_no, ...cheque }) => (
      <>
        <bdi dir="ltr" className="block w-fit">
          {cheque_no}
        </bdi>
        <bdi className="font-normal text-slate-500 text-xs">{drawnOn(cheque)}</bdi>
      </>
    ),
  },
  {
    key: 'direction',
    label: { ar: 'النوع', en: 'Type' },
    card: 'plain',
    text: ({ direction }) => pickLang(CHEQUE_DIRECTIONS[direction], lang),
    render: ({ direction }) => (
      <Badge tone={direction === 'in' ? 'good' : 'risk'} text={pickLang(CHEQUE_DIRECTIONS[direction], lang) ?? ''} />
    ),
  },
  { key: 'party_name', label: { ar: 'الطرف', en: 'Party' }, card: 'name' },
  { key: 'amount', label: { ar: 'المبلغ', en: 'Amount' }, type: 'money' },
  {
    key: 'due_date',
    label: { ar: 'الاستحقاق', en: 'Due' },
    type: 'date',
    ltr: true,
    text: ({ due_date }) => due_date,
    render: cheque => <DueDate cheque={cheque} today={today} />,
  },
  { ...statusColumn(CHEQUE_STATUSES, lang), card: 'plain' },
]
