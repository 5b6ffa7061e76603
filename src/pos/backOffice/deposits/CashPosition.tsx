/*
 * Shows a table of cash per register with a warning that counts the registers still holding some.
 * The parent loads the figures and passes them in; this component just picks what to display while
 * they are loading, failed or empty. Which balances matter is decided by `holdsCash` and `isDue`,
 * shared with the deposits screen, so that the warning and the prefilled form there agree.
 */
import type { Procedures } from '../../../foundation/backend/schema'
import { DashCard } from '../../../foundation/dashboard/DashCard'
import { Notice } from '../../../foundation/kit/notices/Notice'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { DataTable } from '../../../foundation/lists/table/DataTable'
import { fillCounts } from '../../../foundation/text/fillCounts'
import { useLanguage } from '../../../foundation/text/language'
import { num, SAR } from '../../../foundation/text/numbers'
import { holdsCash, isDue } from './depositError'
import { depositText } from './texts'

/**
 * One row of the database function's result, to which the parent adds the register's code.
 */
export type CashPositionRow = Procedures['pos_cash_position']['Returns'][number] & {
  /** The register's. */
  code: string
}

interface CashPositionProps {
  /** Null until they are known. */
  rows: CashPositionRow[] | null
  /**
   * Takes precedence over missing rows in the choice of the message.
   */
  failed: boolean
}

/** The cash that each register took in, and what of it has yet to reach the bank. */
export function CashPosition({ rows, failed }: CashPositionProps) {
  const { t, lang } = useLanguage()
  // Zero while the rows are unknown, so no warning shows up before the figures do.
  const due = rows?.filter(holdsCash).length ?? 0
  // Failure is asked about first: rows can be null in that case too, and the table would claim to
  // be loading for ever.
  const empty = failed ? t('ss_err_load') : rows ? depositText(lang, 'no_cash') : t('ss_loading')
  // The difference column is dropped unless some row has a nonzero one: a single register at -1.5
  // brings it back for the whole table.
  return (
    <DashCard testId="pos-cash-position" title={depositText(lang, 'position')}>
      <DataTable
        cols={rows?.some(({ difference }) => difference) ? COLUMNS : COLUMNS.filter(({ key }) => key !== 'difference')}
        rows={rows ?? []}
        empty={empty}
      />
      {due > 0 && (
        <Notice tone="warn" className="mt-3">
          {fillCounts(depositText(lang, 'due'), { count: due })}
        </Notice>
      )}
    </DashCard>
  )
}

/**
 * Makes a money column whose key is also the field it reads. The value stays the raw figure and
 * just the rendering is formatted.
 */
const amount = (
  key: 'collected' | 'refunds' | 'difference' | 'deposited',
  ar: string,
  en: string,
): ReportColumn<CashPositionRow> => ({
  key,
  label: { ar, en },
  type: 'money',
  value: row => row[key],
  render: row => SAR(row[key]),
})

/**
 * Negating the balance lets the same threshold serve both sides: 100 is due and amber, -100 was
 * brought in excess and rose, and 0 is neither, hence green.
 */
const balanceLook = (balance: number): string =>
  isDue(balance) ? 'text-amber-700' : isDue(-balance) ? 'text-rose-700' : 'text-emerald-700'

/**
 * Lives outside the component since its labels carry both languages, so one array serves each
 * render.
 */
const COLUMNS: ReportColumn<CashPositionRow>[] = [
  { key: 'code', label: { ar: 'النقطة', en: 'Register' }, ltr: true, card: 'name' },
  amount('collected', 'نقد محصّل', 'Cash collected'),
  amount('refunds', 'مرتجعات نقدية', 'Cash refunds'),
  amount('deposited', 'أُودع', 'Deposited'),
  {
    key: 'balance',
    label: { ar: 'المستحق إيداعه', en: 'Still due' },
    type: 'money',
    strong: true,
    value: ({ balance }) => balance,
    render: ({ balance }) => <span className={balanceLook(num(balance))}>{SAR(balance)}</span>,
  },
  amount('difference', 'فروق عدّ الدرج', 'Counted over or short'),
  {
    key: 'last_deposit_for',
    label: { ar: 'آخر يوم أُودع', en: 'Last day deposited' },
    ltr: true,
    text: ({ last_deposit_for }) => last_deposit_for ?? '—',
  },
]
