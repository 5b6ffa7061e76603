/*
 * Shows the figures of the branches for a chosen period, with key totals, a table of performance
 * and a list of alerts. The outer component holds the period, asks for the figures and decides
 * between a note, a retry, a loading screen and the result. The inner one joins the figures to the
 * branch records by id, and its totals, details and table all start from that one joined list. The
 * columns are built once per language and list, and shared between the table and the details
 * behind each total.
 */
import { Banknote, Scale, Store, TrendingUp } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Branch } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { unreadOf } from '../../foundation/backend/useTenantTable'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import { Badge } from '../../foundation/kit/Badge'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { PeriodFields } from '../../foundation/lists/filters/PeriodFields'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { isIsoDate, todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import {
  alertLine,
  type BranchDashboardRows,
  type BranchFigures,
  branchAlerts,
  branchFigures,
  consolidateBranches,
} from './branchAlerts'
import { branchLabel, LEVEL_TONES, scopedBranches } from './registers'
import { branchText } from './texts'

/**
 * Caps the list but not the number in its title, which still counts all alerts.
 */
const SHOWN_ALERTS = 30

/** All branches side by side, and what needs attention in any of them. */
export function BranchDashboard() {
  const today = todayISO()
  const { lang } = useLanguage()
  // Starts with the current month so far: '2026-03-15' gives '2026-03-' and so the period from
  // '2026-03-01' to today.
  const [period, setPeriod] = useState({ from: `${today.slice(0, 8)}01`, to: today })
  const { from, to } = period
  // A date field can be empty or half filled while someone is typing, and no figures are asked for
  // until both dates are whole.
  const isWhole = isIsoDate(from) && isIsoDate(to)
  // ISO dates sort as text in the order of time, so plain comparison is enough. This says
  // something only when both dates are whole, which is why isWhole is checked first.
  const isTurned = from > to
  const asked = isWhole && !isTurned ? { p_from: from, p_to: to } : null
  const branches = useSharedTable('branches')
  // The figures name branches by id alone, so they can't be shown until the branches themselves
  // are read.
  const unread = unreadOf(branches)
  const { figures: rows, failed, retry } = useFigures('branch_dashboard', asked)

  // The order of the checks matters. A missing date is explained before anything else, a turned
  // period shows nothing below its fields, and figures appear once both sources are there. A
  // failure of either source comes before the loading screen, which would otherwise stay up for
  // good.
  return (
    <div data-testid="branch-dashboard" className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <PeriodFields id="br" period={period} onChange={setPeriod} />
        <p className="min-w-60 flex-1 text-slate-600 text-xs leading-5">{branchText(lang, 'figures_note')}</p>
      </div>
      {!isWhole ? (
        <EmptyNote text={branchText(lang, 'no_period')} />
      ) : isTurned ? null : rows && !unread ? (
        <Figures rows={rows} branches={branches.rows} today={today} />
      ) : failed || unread?.connected === false ? (
        <NotLoaded
          id="branch-dashboard"
          onRetry={() => {
            // Either source may be the one that failed, so both are asked again.
            retry()
            unread?.refresh()
          }}
        />
      ) : (
        <ScreenLoading />
      )}
    </div>
  )
}

interface FiguresProps {
  rows: BranchDashboardRows
  branches: Branch[]
  today: string
}

function Figures({ rows, branches, today }: FiguresProps) {
  const { lang } = useLanguage()
  // Keeps the order of the scoped branches and drops a branch without a row of figures, so the
  // number of active branches on the card is that of the rows in the table.
  const shown = useMemo(() => {
    const sums = new Map(rows.branches.map(row => [row.branch_id, row]))
    return scopedBranches(branches).flatMap(branch => {
      const own = sums.get(branch.id)
      return own ? [branchFigures(branch, own)] : []
    })
  }, [rows, branches])
  // Added up from the shown branches and not from the raw rows, so that the cards and the table
  // speak of the same branches.
  const total = useMemo(() => consolidateBranches(shown), [shown])
  const alerts = useMemo(() => branchAlerts({ ...rows, today }), [rows, today])
  const columns = useMemo(() => {
    const centres = shown.map(({ centre }) => centre)
    // A centre goes into the set when it appears again after its first place: for the centres a,
    // b, a the third has index 2 but is first found at 0, so a is shared. Branches without a
    // centre are skipped, or they would seem to share one.
    return figureColumns(lang, new Set(centres.filter((centre, at) => centre && centres.indexOf(centre) !== at)))
  }, [lang, shown])
  const { branch, staff, registers, sales, expenses, result } = columns
  // Spread into a card to give it its details: the same branches, with the branch column in front
  // of those that explain the figure.
  const detail = (title: Parameters<typeof branchText>[1], cols: ReportColumn<ShownFigures>[]) => ({
    detail: { title: branchText(lang, title), cols: [branch, ...cols], rows: shown },
  })

  return (
    <>
      <KpiGrid
        items={[
          {
            id: 'branches',
            icon: Store,
            label: branchText(lang, 'active_branches'),
            value: formatInt(shown.length),
            ...detail('active_branches', [staff, registers]),
          },
          {
            id: 'sales',
            icon: TrendingUp,
            label: branchText(lang, 'net_sales'),
            value: SAR(total.netSales),
            ...detail('net_sales', [sales]),
          },
          {
            id: 'expenses',
            icon: Banknote,
            label: branchText(lang, 'expenses'),
            value: SAR(total.expenses),
            ...detail('expenses', [expenses]),
          },
          {
            id: 'result',
            icon: Scale,
            label: branchText(lang, 'result_before_pay'),
            value: SAR(total.result),
            warn: total.result < 0,
            ...detail('result', [sales, expenses, result]),
          },
        ]}
      />
      <DashCard testId="branch-performance" title={branchText(lang, 'performance')}>
        <DataTable cols={columns.performance} rows={shown} empty={branchText(lang, 'no_branches')} />
        {shown.length > 0 && rows.unplaced_sales > 0 && (
          <p data-testid="branch-unplaced" className="mt-2 text-amber-800 text-xs leading-5">
            {fillTemplate(branchText(lang, 'unplaced_sales'), { v: SAR(rows.unplaced_sales) })}
          </p>
        )}
      </DashCard>
      <DashCard
        testId="branch-alerts"
        title={fillTemplate(branchText(lang, 'alerts'), { n: formatInt(alerts.length) })}
      >
        {alerts.length === 0 && <EmptyNote text={branchText(lang, 'no_alerts')} />}
        <ul className="divide-y divide-slate-100">
          {alerts.slice(0, SHOWN_ALERTS).map((alert, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same thing can be late twice, and none of them has a state.
            <li key={at} className="flex flex-wrap items-center gap-x-3 gap-y-0.5 py-1.5 text-sm">
              <Badge tone={LEVEL_TONES[alert.level]} text={branchText(lang, alert.level)} />
              <span className="min-w-0 grow">{alertLine(alert, lang)}</span>
              <span className="text-slate-600 text-xs">{branchLabel(branches, alert.branch_id)}</span>
            </li>
          ))}
        </ul>
      </DashCard>
    </>
  )
}

type ShownFigures = BranchFigures<Branch>

/** Those of `shared` are the cost centres of several branches, whose figures nobody can tell apart. */
function figureColumns(lang: Lang, shared: ReadonlySet<string | null>) {
  const label = (key: Parameters<typeof branchText>[1]) => branchText(lang, key)
  // A branch without a linked cost centre has no figures of its own. It counts as 0 but is shown
  // as a dash, so that nobody reads it as a branch that sold nothing.
  const money = (key: 'netSales' | 'expenses' | 'result', name: Parameters<typeof branchText>[1]) =>
    ({
      key,
      label: label(name),
      type: 'money',
      value: row => (row.linked ? row[key] : 0),
      render: row => (row.linked ? SAR(row[key]) : '—'),
    }) satisfies ReportColumn<ShownFigures>
  const branch: ReportColumn<ShownFigures> = {
    key: 'branch',
    label: label('branch'),
    strong: true,
    card: 'name',
    // The value is the bare name, while the code is added for display alone.
    value: row => row.branch.name,
    render: row => `${ltr(row.branch.code)} · ${apart(row.branch.name)}`,
  }
  const staff: ReportColumn<ShownFigures> = { key: 'staff', label: label('staff'), type: 'num' }
  const registers: ReportColumn<ShownFigures> = { key: 'registers', label: label('registers'), type: 'num' }
  const [sales, expenses, result] = [
    money('netSales', 'net_sales'),
    money('expenses', 'expenses'),
    money('result', 'result'),
  ]
  // Built from the simple columns above, with overrides spread on top. The details behind the
  // cards keep the plain versions, without badges and colours.
  const performance: ReportColumn<ShownFigures>[] = [
    branch,
    {
      ...sales,
      // Branches that share a centre get a badge beside the amount, since it can't be divided
      // between them. An unlinked branch gets a call to link its centre here, where the other
      // money columns have a dash.
      render: row =>
        row.linked ? (
          <>
            {shared.has(row.centre) && <Badge tone="none" text={label('shared_centre')} />} {SAR(row.netSales)}
          </>
        ) : (
          <Badge tone="warn" text={label('link_centre')} />
        ),
    },
    expenses,
    {
      ...result,
      card: 'figure',
      // A loss is red, and a result of exactly 0 counts as green.
      render: row =>
        row.linked ? (
          <strong className={`font-semibold ${row.result < 0 ? 'text-rose-700' : 'text-emerald-700'}`}>
            {SAR(row.result)}
          </strong>
        ) : (
          '—'
        ),
    },
    staff,
    {
      key: 'payrollMonthly',
      label: label('payroll'),
      type: 'money',
      // Shown for unlinked branches as well, unlike sales, expenses and result.
      value: row => row.payrollMonthly,
      render: row => SAR(row.payrollMonthly),
    },
    {
      ...registers,
      value: row => row.registers,
      // Open shifts are mentioned when there are some, otherwise the bare number is shown. The
      // value above stays the number of registers in both cases.
      render: ({ registers, openShifts }) =>
        openShifts > 0
          ? fillTemplate(label('open_shifts'), { n: formatInt(registers), k: formatInt(openShifts) })
          : formatInt(registers),
    },
  ]
  return { branch, staff, registers, sales, expenses, result, performance }
}
