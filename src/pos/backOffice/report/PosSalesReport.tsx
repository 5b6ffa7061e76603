import { BadgePercent, Banknote, type LucideIcon, Receipt, RotateCw, Undo2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { isNotEnabled } from '../../../foundation/backend/notEnabled'
import type { Branch } from '../../../foundation/backend/schema'
import { useFigures } from '../../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../../foundation/backend/useOptionalTenantTable'
import { DashCard } from '../../../foundation/dashboard/DashCard'
import { KpiGrid, type KpiItem } from '../../../foundation/dashboard/KpiGrid'
import { failureReason } from '../../../foundation/forms/saveMessages'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { ReportButtons } from '../../../foundation/lists/report/ReportButtons'
import { ReportToolbar } from '../../../foundation/lists/report/ReportToolbar'
import { DataTable } from '../../../foundation/lists/table/DataTable'
import { addDays, todayISO } from '../../../foundation/text/dates'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { useLanguage } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { SAR } from '../../../foundation/text/numbers'
import { SQL_REGISTERS } from '../flags'
import { posReportSpec } from './posReportSpec'
import { type ReportFilter, ReportFilters, ReportGrouping } from './ReportFilters'
import { bestWorstItems, registerReportByPeriod, registerReportTotals, withShares } from './registerReport'
import {
  BEST_COLUMNS,
  CASHIER_COLUMNS,
  figureColumns,
  type PeriodRow,
  periodColumns,
  REGISTER_COLUMNS,
  SLOWEST_COLUMNS,
} from './reportColumns'
import { TillDays } from './TillDays'
import { reportText } from './texts'

/** Brings the procedure, which reads tables of an older file. */
const SQL_REPORT = '20261017120000_pos_report.sql'

const lastThirtyDays = (): ReportFilter => ({
  from: addDays(-29),
  to: todayISO(),
  branch: '',
  register: '',
  grouping: 'day',
})

/** What the tills of all branches sold, gave back and took in. */
export function PosSalesReport({ branches }: { branches: Branch[] }) {
  const { t, lang } = useLanguage()
  const [filter, setFilter] = useState(lastThirtyDays)
  const { from, to, branch, register, grouping } = filter
  const { rows: registers } = useOptionalTenantTable('pos_registers', { orderBy: 'code', ascending: true })
  const answer = useFigures('pos_report', {
    p_from: from,
    p_to: to,
    p_branch: branch || null,
    p_register: register || null,
  })
  // Older figures beside a failure would pass for those of now.
  const report = answer.failed ? null : answer.figures

  const periods = useMemo(() => withShares(registerReportByPeriod(report?.days, grouping)), [report, grouping])
  const totals = useMemo(() => registerReportTotals(report?.days), [report])
  const byRegister = useMemo(() => {
    const codeOf = new Map(registers.map(({ id, code }) => [id, code]))
    const named = (report?.registers ?? []).map(row => ({
      ...row,
      code: codeOf.get(row.register_id ?? '') ?? reportText(lang, 'no_register'),
    }))
    return withShares(named)
  }, [report, registers, lang])
  const { best, worst } = useMemo(() => bestWorstItems(report?.products ?? []), [report])

  const kpi = (
    id: string,
    icon: LucideIcon,
    key: 'total' | 'ramount' | 'disc' | 'expectedCash',
    title: string,
    label = title,
  ): KpiItem => ({
    id,
    icon,
    label,
    value: report ? SAR(totals[key]) : '—',
    detail: { title, cols: figureColumns(grouping, key, title), rows: periods },
  })
  const discounts = fillTemplate(reportText(lang, 'discounts_of'), { pct: totals.discPct })
  const loading = !report && !answer.failed
  const noData = loading ? t('ss_loading') : reportText(lang, 'no_data')
  const document = () =>
    posReportSpec({
      period: { from, to },
      grouping,
      totals,
      rows: periods,
      registers: byRegister,
      lang,
      branch: branches.find(({ id }) => id === branch)?.name ?? '',
      register: registers.find(({ id }) => id === register)?.code ?? '',
    })

  return (
    <section data-testid="pos-reports" className="grid grid-cols-1 gap-3">
      <ReportFilters filter={filter} onChange={setFilter} branches={branches} registers={registers} />
      <ReportToolbar
        controls={<ReportGrouping filter={filter} onChange={setFilter} />}
        output={
          <ReportButtons
            report={document}
            exportName="pos-report"
            disabled={periods.length === 0}
            testIds={{ print: 'rep-print', xlsx: 'rep-xlsx', csv: 'rep-csv' }}
          />
        }
      />

      {answer.error && (
        <Notice
          tone="risk"
          role="alert"
          testId="rep-error"
          action={
            <button type="button" onClick={answer.retry} className={`${secondaryBtnCls} ${compactBtnCls}`}>
              <RotateCw aria-hidden className="size-3.5" />
              {t('ss_retry')}
            </button>
          }
        >
          {fillTemplate(reportText(lang, isNotEnabled(answer.error) ? 'not_enabled' : 'failed'), {
            file: ltr(['PGRST202', '42883'].includes(answer.error.code ?? '') ? SQL_REPORT : SQL_REGISTERS),
          })}{' '}
          <bdi>{failureReason(answer.error, lang)}</bdi>
        </Notice>
      )}

      <div data-testid="rep-kpis">
        <KpiGrid
          items={[
            kpi('s', Receipt, 'total', reportText(lang, 'sales_total'), reportText(lang, 'total_sales')),
            kpi('r', Undo2, 'ramount', reportText(lang, 'returns_total')),
            kpi('d', BadgePercent, 'disc', reportText(lang, 'discounts_total'), discounts),
            kpi('e', Banknote, 'expectedCash', reportText(lang, 'cash_total'), reportText(lang, 'cash_at_bank')),
          ]}
        />
      </div>

      <DashCard testId="rep-table" title={reportText(lang, `table_${grouping}`)}>
        <DataTable<PeriodRow>
          cols={periodColumns(grouping)}
          rows={periods}
          empty={report ? reportText(lang, 'no_sales') : noData}
        />
      </DashCard>
      <TillDays from={from} to={to} branch={branch} register={register} />
      <div className="grid grid-cols-1 gap-3 xl:grid-cols-2">
        <DashCard testId="rep-registers" title={reportText(lang, 'registers')}>
          <DataTable cols={REGISTER_COLUMNS} rows={byRegister} empty={noData} />
        </DashCard>
        <DashCard testId="rep-cashiers" title={reportText(lang, 'cashiers')}>
          <DataTable cols={CASHIER_COLUMNS} rows={report?.cashiers ?? []} empty={noData} />
        </DashCard>
        <DashCard testId="rep-best" title={reportText(lang, 'best')}>
          <DataTable cols={BEST_COLUMNS} rows={best} empty={noData} />
        </DashCard>
        <DashCard testId="rep-worst" title={reportText(lang, 'worst')}>
          <DataTable cols={SLOWEST_COLUMNS} rows={worst} empty={noData} />
        </DashCard>
      </div>
    </section>
  )
}
