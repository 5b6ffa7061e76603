/*
 * Lists the commission statements of one month and takes them from draft to approved to paid, or
 * to cancelled. The chosen month drives everything: it filters the rows, asks the server how many
 * statements are still to be drafted, and names the export. Rows come into being only through
 * generate, never through a form, and change only through decide. After either, the number still
 * to be drafted may be out of date, so generate asks for it again, and so does decide when a
 * statement is cancelled.
 */
import { BadgeCheck, Banknote, FilePen, FilePlus2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { CommissionStatement } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { StepButton } from '../../foundation/forms/StepButton'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast, tellSaved } from '../../foundation/kit/notices/toasts'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { canMove, statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { shownPerson } from '../../foundation/text/names'
import { formatAmount, formatInt, num, SAR } from '../../foundation/text/numbers'
import { type CommissionStatus, commissionTotals, decideCommission, draftCommissions } from './commissionStatements'
import { MonthField } from './MonthField'
import { COMMISSION_STATUSES, targetText } from './texts'

/**
 * Handed to the list screen together with notEnabled, which is set when the table doesn't exist.
 */
const SQL_COMMISSIONS = '20261014500000_commissions_performance_training.sql'

interface CommissionStatementsPanelProps {
  /**
   * Without it the panel is read-only: no button to generate, and no action on any row.
   */
  canEdit: boolean
  /** Whether somebody is the user, who doesn't decide on his own commission. */
  isMe: (name: string) => boolean
  /** Who drafts and approves. */
  user: string
}

/** The commissions of a month, from the draft to the payment. */
export function CommissionStatementsPanel({ canEdit, isMe, user }: CommissionStatementsPanelProps) {
  const { lang } = useLanguage()
  // What is left in source carries the state of loading for the list, and the refresh and
  // changeRow used below.
  const { exists, rows, ...source } = useOptionalTenantTable('commission_statements')
  // The first seven characters of the ISO day, as in '2026-04'. Rows are matched with it by plain
  // equality, so the form must stay the same.
  const [period, setPeriod] = useState(() => todayISO().slice(0, 7))
  // Undefined until a run has succeeded. The banner tests for exactly that, so a run that drafted
  // 0 is reported too.
  const [created, setCreated] = useState<number>()
  // How many statements the month still lacks; undefined while that is loading.
  const missing = useFigures('commissions_to_draft', { p_period: period })

  // The largest net sales first. The filter makes a new array, so sorting in place doesn't disturb
  // the loaded rows.
  const statements = useMemo(
    () => rows.filter(row => row.period === period).sort((a, b) => num(b.net_sales) - num(a.net_sales)),
    [rows, period],
  )
  // Taken from the rows of the month before any search in the list, so the figures on top don't
  // move while somebody types.
  const totals = commissionTotals(statements)
  const columns = useMemo(() => statementColumns(lang), [lang])

  // A failure is told and not thrown on, so the rows and the number still to draft are loaded
  // again in either case.
  async function generate() {
    try {
      const drafts = await draftCommissions(period, user)
      setCreated(drafts.length)
    } catch (error) {
      tellFailure(error)
    }
    // A colleague may have drafted some of them.
    await Promise.all([source.refresh(), missing.retry()])
  }

  // The message depends on the step: a payment names the person and the amount, the others just
  // say that it was saved. If the change fails, neither message appears.
  async function decide({ id, owner_name, amount }: CommissionStatement, status: CommissionStatus) {
    if (await source.changeRow(() => decideCommission(id, status, user))) {
      if (status === 'paid') {
        const told = { name: apart(shownPerson(owner_name, lang)), amount: SAR(amount) }
        showToast(fillTemplate(targetText(lang, 'marked_paid'), told), 'success')
      } else tellSaved(owner_name)
    }
    // A cancelled statement can change how many are still to be drafted, which the button shows,
    // so the number is fetched again.
    if (status === 'cancelled') await missing.retry()
  }

  // Makes the test that decides whether a row offers a step. Three things must hold: the user may
  // edit, the statement isn't his own, and the list of statuses allows the move from where the row
  // stands.
  const canBecome =
    (next: CommissionStatus) =>
    ({ status, owner_name }: CommissionStatement) =>
      canEdit && !isMe(owner_name) && canMove(COMMISSION_STATUSES, status, next)
  // Counts as 0 while loading, which keeps the button disabled and leaves the hint to press it out
  // of the empty text.
  const count = missing.figures ?? 0
  // canCreate, the empty fields and an onSave that returns null switch off the form that the list
  // screen would otherwise offer. Cancelled statements stay in the list but are left out of the
  // total row. The month is passed as a filter so that the printed page names it.
  return (
    <CrudListScreen<CommissionStatement>
      id="commissions"
      title={{ ar: 'كشوف العمولات', en: 'Commission statements' }}
      subtitle={{
        ar: 'تُحسب العمولة من صافي مبيعات المندوب في الشهر مقابل هدفه. أنشئ الكشوف، اعتمدها ثم سجّل الصرف. الصرف الفعلي يتم عبر الرواتب أو السندات.',
        en: 'Commission comes from each rep’s net sales for the month against their target. Generate, approve, then record payment. The actual payout goes through payroll or vouchers.',
      }}
      notEnabled={exists === false}
      sqlFile={SQL_COMMISSIONS}
      {...listState(source)}
      banner={
        created !== undefined && (
          <Notice tone="info" testId="commissions-created">
            {fillCounts(targetText(lang, 'generated'), { n: formatInt(created) })}
          </Notice>
        )
      }
      kpis={[
        { id: 'com-draft', icon: FilePen, label: targetText(lang, 'drafts'), value: SAR(totals.draft) },
        {
          id: 'com-approved',
          icon: BadgeCheck,
          label: targetText(lang, 'approved_unpaid'),
          value: SAR(totals.approved),
          warn: totals.approved > 0,
        },
        { id: 'com-paid', icon: Banknote, label: targetText(lang, 'paid'), value: SAR(totals.paid) },
      ]}
      extraToolbar={
        <>
          <MonthField period={period} onPeriod={setPeriod} testId="commissions-month" />
          {canEdit && (
            <StepButton testId="commissions-generate" disabled={count === 0} onStep={generate} look={primaryBtnCls}>
              <FilePlus2 aria-hidden className="size-4" />
              {targetText(lang, 'generate')} ({formatInt(count)})
            </StepButton>
          )}
        </>
      }
      filters={[[targetText(lang, 'month'), period]]}
      canCreate={false}
      fields={[]}
      onSave={async () => null}
      rows={statements}
      columns={columns}
      totalWhere={({ status }) => status !== 'cancelled'}
      searchKeys={['owner_name']}
      statusKey="status"
      statusOptions={optionsOf(COMMISSION_STATUSES)}
      exportName={`commissions-${period}`}
      emptyText={
        canEdit && count > 0
          ? { ar: 'لا توجد كشوف لهذا الشهر. اضغط «إنشاء الكشوف».', en: 'No statements this month. Press Generate.' }
          : { ar: 'لا توجد كشوف لهذا الشهر.', en: 'No statements this month.' }
      }
      rowActions={[
        {
          key: 'approve',
          label: { ar: 'اعتماد', en: 'Approve' },
          show: canBecome('approved'),
          onClick: row => decide(row, 'approved'),
        },
        {
          key: 'pay',
          label: { ar: 'تسجيل الصرف', en: 'Mark paid' },
          show: canBecome('paid'),
          asks: true,
          onClick: row => decide(row, 'paid'),
        },
        {
          key: 'cancel',
          label: { ar: 'إلغاء', en: 'Cancel' },
          show: canBecome('cancelled'),
          onClick: row => decide(row, 'cancelled'),
        },
      ]}
    />
  )
}

/**
 * Null and 0 both give a dash; any other amount is formatted, negative ones included.
 */
const orDash = (amount: number | null) => (num(amount) ? formatAmount(amount) : '—')

const statementColumns = (lang: Lang): ReportColumn<CommissionStatement>[] => [
  {
    key: 'owner_name',
    label: { ar: 'المندوب', en: 'Salesperson' },
    strong: true,
    text: ({ owner_name }) => shownPerson(owner_name, lang),
  },
  { key: 'net_sales', label: { ar: 'صافي المبيعات', en: 'Net sales' }, type: 'money' },
  {
    key: 'target_amount',
    label: { ar: 'الهدف', en: 'Target' },
    type: 'money',
    // A target of 0 counts as none: the value becomes null where the cell shows a dash.
    value: ({ target_amount }) => num(target_amount) || null,
    render: ({ target_amount }) => orDash(target_amount),
  },
  {
    key: 'commission_pct',
    label: { ar: 'النسبة', en: 'Rate' },
    ltr: true,
    text: ({ commission_pct }) => `${formatInt(commission_pct)}%`,
  },
  {
    // Less for returns, more for sales that were stored after the statement of their month.
    key: 'taken_back',
    label: { ar: 'من أشهر سابقة', en: 'From earlier months' },
    type: 'money',
    // The sign is turned, because the column tells what the earlier months do to this commission:
    // 50 taken back gives -50, and -20 gives 20. Subtracting from 0 instead of negating avoids -0,
    // and nothing taken back becomes null.
    value: ({ taken_back }) => 0 - num(taken_back) || null,
    // Turns the sign in the same way as the value above; the two have to change together, or the
    // screen and the value would disagree.
    render: ({ taken_back }) => orDash(0 - num(taken_back)),
  },
  { key: 'amount', label: { ar: 'العمولة', en: 'Commission' }, type: 'money', total: 'sum', strong: true },
  statusColumn(COMMISSION_STATUSES, lang),
]
