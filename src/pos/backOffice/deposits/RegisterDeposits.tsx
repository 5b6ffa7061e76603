/*
 * Lists the bank deposit slips of the registers beneath the cash position, and lets users record
 * slips and approvers decide on them. Registers give both lists their codes, and the cash position
 * feeds the table above, the prefilled form and the questions about amounts that look too high.
 * Saving or deciding changes a slip through the deposits table first; once that succeeds, the cash
 * position is fetched again, since its balances depend on the slips.
 */
import { CircleCheck, Hourglass } from 'lucide-react'
import { useCallback, useMemo } from 'react'
import { supabase } from '../../../foundation/backend/client'
import type { BankAccount, PosDeposit, PosRegister } from '../../../foundation/backend/schema'
import { useSharedTable } from '../../../foundation/backend/sharedTables'
import { useFigures } from '../../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../../foundation/backend/useTenantTable'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../../foundation/lists/crud/CrudListScreen'
import type { CrudField, FormValues } from '../../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { canMove, statusColumn } from '../../../foundation/records/statuses'
import { todayISO } from '../../../foundation/text/dates'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { coded } from '../../../foundation/text/ltr'
import { formatInt, num, SAR } from '../../../foundation/text/numbers'
import { SQL_REGISTERS } from '../flags'
import { CashPosition } from './CashPosition'
import { depositError, holdsCash, isDue } from './depositError'
import { DEPOSIT_ERRORS, DEPOSIT_STATUSES, depositText } from './texts'

interface RegisterDepositsProps {
  /** Administrators, and whoever approves for finance. */
  canVerify?: boolean
  /** Who records and decides. */
  actor?: string
}

interface ListedDeposit extends PosDeposit {
  /** The register's. */
  code: string
}

/** The cash of all registers on its way to the bank, where its slip brings it once it is verified. */
export function RegisterDeposits({ canVerify = false, actor = '' }: RegisterDepositsProps) {
  const { lang } = useLanguage()
  const { rows: registers } = useOptionalTenantTable('pos_registers', { orderBy: 'code', ascending: true })
  const { exists, rows: deposits, ...source } = useOptionalTenantTable('pos_deposits')
  // Neither branch nor register is named, so that the figures span them all.
  const position = useFigures('pos_cash_position', { p_branch: null, p_register: null })

  // Shared by the slips and the cash rows below; memoised so that both lists keep their identity
  // until the registers change.
  const codeOf = useMemo(() => new Map(registers.map(({ id, code }) => [id, code])), [registers])
  // A slip whose register is not in the list, or not loaded yet, stays visible with a dash for its
  // code.
  const rows = useMemo(
    () => deposits.map(deposit => ({ ...deposit, code: codeOf.get(deposit.register_id) ?? '—' })),
    [deposits, codeOf],
  )
  // Null stands for unknown, while loading as well as after a failure. Figures kept from an
  // earlier fetch are set aside once one fails, so nobody is asked or prefilled on their strength.
  const cash = useMemo(() => {
    const known = position.failed ? null : position.figures
    return known ? known.map(row => ({ ...row, code: codeOf.get(row.register_id ?? '') ?? '—' })) : null
  }, [position.figures, position.failed, codeOf])
  /** Asks about more than a register has yet to bring, as soon as that is known: somebody left out a point. */
  const askAbove = useCallback(
    (amount: number, register: unknown, counted = 0) => {
      // `counted` is what the slip itself has already taken off the balance. For a new slip it is
      // 0: with 0 due, an amount of 5 is above. For a recorded slip of 1001 and a balance of
      // -990.99, the due sum is 10.01, so 990.99 is too much and the question names 10.01.
      const balance = cash?.find(({ register_id }) => register_id === register)?.balance
      // Never below zero, so a register that has brought too much reads as owing 0.00 and not a
      // negative sum.
      const due = Math.max(0, num(balance) + counted)
      // With unknown figures there is no question at all, so a failed fetch does not hold up
      // recording.
      return cash && isDue(amount - due) ? fillTemplate(depositText(lang, 'above_due'), { due: SAR(due) }) : null
    },
    [cash, lang],
  )
  const { rows: accounts } = useSharedTable('bank_accounts')
  // Rebuilt when the cash figures change too, because the amount field carries askAbove and would
  // otherwise compare with old balances.
  const fields = useMemo(() => depositFields(registers, accounts, askAbove), [registers, accounts, askAbove])
  const columns = useMemo(() => depositColumns(lang), [lang])

  // Fills in register and amount when exactly one register holds cash. With two or more the choice
  // is the user's, and with none or unknown figures just the two dates are set.
  function prefill(): FormValues {
    const today = { for_date: todayISO(), deposited_on: todayISO() }
    const due = cash?.filter(holdsCash)
    return due?.length === 1 ? { ...today, register_id: due[0].register_id, amount: due[0].balance } : today
  }

  // Verifies or rejects a slip in the database, and refreshes the cash position after success
  // alone.
  async function decide({ id, status }: ListedDeposit, verified: boolean) {
    const decided = await source.changeRow(async () => {
      // p_seen carries the status that the user had before him, next to his decision.
      const decision = { p_id: id, p_verified: verified, p_by: actor, p_seen: status }
      const { data, error } = await supabase.rpc('pos_decide_deposit', decision)
      // Supabase hands errors back in its result instead of throwing, so without this line a
      // refused decision would reach changeRow as a success with no data.
      if (error) throw error
      return data
    })
    // No row came back, so neither the refresh nor the success message may follow.
    if (!decided) return
    position.retry()
    showToast(depositText(lang, verified ? 'verified' : 'rejected'), 'success')
  }
  // Needs both the right and a permitted step from the slip's present status. A recorded slip can
  // go either way, a verified one can still be rejected, and a rejected one stays as it is.
  const canBecome = (slip: ListedDeposit, status: PosDeposit['status']) =>
    canVerify && canMove(DEPOSIT_STATUSES, slip.status, status)
  // Counts all loaded slips, whatever the list is currently filtered to.
  const count = (status: PosDeposit['status']) => formatInt(deposits.filter(row => row.status === status).length)

  return (
    <div data-testid="pos-deposits" className="grid grid-cols-1 gap-4">
      <CashPosition rows={cash} failed={position.failed} />
      <CrudListScreen
        id="pos-dep"
        title={{ ar: 'سندات الإيداع البنكي', en: 'Bank deposit slips' }}
        subtitle={{
          ar: 'سجّل كل إيداع (المبلغ، البنك، رقم الإيصال). يعتمده المحاسب أو يرفضه؛ المرفوض لا يُحتسب. اعتماده ينقل المبلغ من الصندوق إلى البنك في الدفاتر.',
          en: 'Record each deposit (amount, bank, slip number). The accountant verifies or rejects it; rejected ones do not count. Verifying moves the amount from the cash box to the bank in the books.',
        }}
        newLabel={{ ar: 'تسجيل إيداع', en: 'Record deposit' }}
        notEnabled={exists === false}
        sqlFile={SQL_REGISTERS}
        {...listState(source)}
        kpis={[
          { id: 'waiting', icon: Hourglass, label: depositText(lang, 'waiting'), value: count('recorded') },
          { id: 'verified', icon: CircleCheck, label: depositText(lang, 'decided'), value: count('verified') },
        ]}
        fields={fields}
        validate={entered => {
          // Yields a fault's key, which is looked up for its message; a falsy result passes
          // through and means that the entry is fine.
          const fault = depositError(entered)
          return fault && DEPOSIT_ERRORS[fault]
        }}
        rows={rows}
        columns={columns}
        searchKeys={['bank_name', 'reference']}
        statusKey="status"
        statusOptions={optionsOf(DEPOSIT_STATUSES)}
        exportName="pos-deposits"
        prefill={prefill}
        rowActions={[
          {
            key: 'verify',
            label: { ar: 'اعتماد', en: 'Verify' },
            // Shown or hidden per row, so the button disappears as soon as the slip's status has
            // changed.
            show: row => canBecome(row, 'verified'),
            // What is recorded counts as brought already.
            asks: ({ amount, register_id }) => askAbove(amount, register_id, amount) ?? false,
            onClick: row => decide(row, true),
          },
          {
            key: 'reject',
            label: { ar: 'رفض', en: 'Reject' },
            show: row => canBecome(row, 'rejected'),
            // Once verified, the amount has moved to the bank in the books, and rejecting takes
            // that back, so it asks first. A slip that is merely recorded is rejected at once.
            asks: ({ status }) => status === 'verified' && depositText(lang, 'takes_back'),
            onClick: row => decide(row, false),
          },
        ]}
        onSave={async record => {
          // The entered values come first so that the three fields after them win. The branch is
          // copied from the chosen register, null if that is not in the list, and an empty deposit
          // date becomes today.
          const saved = await source.insertRow({
            ...record,
            branch_id: registers.find(({ id }) => id === record.register_id)?.branch_id ?? null,
            deposited_on: record.deposited_on ?? todayISO(),
            created_by: actor,
          })
          // The new slip lowers what its register still owes, so the position is fetched again,
          // but not after a failed insert. The result goes back to the form, which needs to know
          // how saving ended.
          if (saved) position.retry()
          return saved
        }}
      />
    </div>
  )
}

/**
 * The bank field depends on the accounts on file: with none it is free text, with one a choice
 * that may be left empty, and with two or more a required choice, as the bank could not be told
 * otherwise.
 */
const depositFields = (
  registers: PosRegister[],
  accounts: BankAccount[],
  askAbove: (amount: number, register: unknown) => string | null,
) =>
  [
    {
      key: 'register_id',
      label: { ar: 'نقطة البيع', en: 'Register' },
      type: 'select',
      required: true,
      options: registers.map(({ id, code, name }) => ({ v: id, l: coded(code, name) })),
    },
    { key: 'for_date', label: { ar: 'عن مبيعات يوم', en: 'For sales of' }, type: 'date', required: true },
    {
      key: 'amount',
      label: { ar: 'المبلغ المودع', en: 'Amount deposited' },
      type: 'number',
      required: true,
      // Waits for a register to be chosen; until then there is no balance to compare the amount
      // with.
      asks: ({ amount, register_id }) => (register_id ? askAbove(num(amount), register_id) : null),
    },
    {
      key: 'bank_name',
      label: { ar: 'البنك', en: 'Bank' },
      ...(accounts.length > 0 && {
        type: 'select',
        required: accounts.length > 1,
        options: accounts.map(({ bank_name }) => ({ v: bank_name, l: bank_name })),
      }),
    },
    { key: 'reference', label: { ar: 'رقم إيصال الإيداع', en: 'Deposit slip no.' } },
    { key: 'deposited_on', label: { ar: 'تاريخ الإيداع الفعلي', en: 'Deposit date' }, type: 'date' },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<ListedDeposit>[]

/**
 * Takes the language for the sake of the status column, the other labels carrying both.
 */
const depositColumns = (lang: Lang): ReportColumn<ListedDeposit>[] => [
  { key: 'code', label: { ar: 'النقطة', en: 'Register' }, strong: true, ltr: true },
  { key: 'for_date', label: { ar: 'عن يوم', en: 'For' }, type: 'date' },
  {
    key: 'amount',
    label: { ar: 'المبلغ', en: 'Amount' },
    type: 'money',
    // The plain number, beside the formatted text that the cell displays.
    value: ({ amount }) => amount,
    render: ({ amount }) => SAR(amount),
  },
  { key: 'bank_name', label: { ar: 'البنك', en: 'Bank' } },
  { key: 'reference', label: { ar: 'الإيصال', en: 'Slip' }, ltr: true },
  statusColumn(DEPOSIT_STATUSES, lang),
]
