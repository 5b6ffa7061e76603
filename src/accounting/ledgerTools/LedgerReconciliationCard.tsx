import { CircleCheck, CircleX, ListChecks } from 'lucide-react'
import { useMemo } from 'react'
import { StepButton } from '../../foundation/forms/StepButton'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ProgressLine } from '../../foundation/kit/ProgressLine'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { formatValue, type ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { checkLabel, differs, type ReconciliationCheck } from './reconciliation'
import { OutcomeNotice, ToolCard } from './ToolCard'
import { ledgerToolText } from './texts'
import { useReconciliation } from './useReconciliation'

interface LedgerReconciliationCardProps {
  canPost?: boolean
  /** Called after earlier documents were posted. */
  onDone?: () => void
}

/** Compares what the documents come to with what the ledger holds of them, and posts those that it lacks. */
export function LedgerReconciliationCard({ canPost = true, onDone }: LedgerReconciliationCardProps) {
  const { lang } = useLanguage()
  const { checks, busy, posted, outcome, check, backfill } = useReconciliation(onDone)
  const matches = checks?.complete && !checks.main.some(differs)

  return (
    <ToolCard
      testId="card-ledger-recon"
      title={ledgerToolText(lang, 'recon_title')}
      icon={matches ? CircleCheck : CircleX}
      tone={matches ? 'good' : checks ? 'risk' : 'none'}
      intro={ledgerToolText(lang, 'recon_intro')}
    >
      <div className="mt-3 flex flex-wrap items-center gap-3">
        <button type="button" data-testid="recon-run" disabled={busy} onClick={check} className={secondaryBtnCls}>
          <ListChecks aria-hidden className="size-4" />
          {ledgerToolText(lang, 'recon_run')}
        </button>
        <StepButton testId="recon-backfill" disabled={busy || !canPost} onStep={backfill} look={secondaryBtnCls}>
          {ledgerToolText(lang, 'recon_backfill')}
        </StepButton>
        {posted && <Progress {...posted} />}
      </div>
      <OutcomeNotice outcome={outcome} testId="recon-msg" />
      {checks && (
        <div className="mt-4 grid grid-cols-1 gap-3 md:[&_table]:table-fixed md:[&_th:first-child]:w-2/5">
          <Checks rows={checks.main} />
          {checks.complete && (
            <p data-testid="recon-status" className={`text-sm ${matches ? 'text-emerald-700' : 'text-rose-700'}`}>
              {ledgerToolText(lang, matches ? 'recon_ok' : 'recon_differs')}
            </p>
          )}
          {checks.closed > 0 && (
            <Notice tone="warn" testId="recon-closed">
              {fillTemplate(ledgerToolText(lang, 'recon_closed'), { v: SAR(checks.closed) })}
            </Notice>
          )}
          {checks.cash.length > 0 && (
            <section data-testid="recon-cash" className="grid grid-cols-1 gap-3">
              <h3 className="font-semibold text-slate-900">{ledgerToolText(lang, 'recon_cash')}</h3>
              <Checks rows={checks.cash} />
              {checks.cash.some(differs) && (
                <p className="max-w-prose text-slate-600 text-sm leading-6">
                  {ledgerToolText(lang, 'recon_cash_note')}
                </p>
              )}
            </section>
          )}
        </div>
      )}
    </ToolCard>
  )
}

/** How far a long posting is. */
function Progress({ done, total }: { done: number; total: number }) {
  const { lang } = useLanguage()
  const text = fillCounts(ledgerToolText(lang, 'backfill_progress'), {
    done: formatInt(done),
    total: formatInt(total),
  })
  return <ProgressLine testId="recon-progress" done={done} total={total} text={text} />
}

function Checks({ rows }: { rows: ReconciliationCheck[] }) {
  const { lang } = useLanguage()
  const columns = useMemo(
    (): ReportColumn<ReconciliationCheck>[] => [
      {
        key: 'check_key',
        label: ledgerToolText(lang, 'recon_item'),
        text: ({ check_key }) => checkLabel(check_key, lang),
        card: 'name',
      },
      { key: 'operational', label: ledgerToolText(lang, 'recon_operational'), type: 'money' },
      { key: 'ledger', label: ledgerToolText(lang, 'recon_ledger'), type: 'money' },
      {
        key: 'diff',
        label: ledgerToolText(lang, 'recon_diff'),
        type: 'money',
        value: row => row.diff,
        render: row => (
          <span className={differs(row) ? 'text-rose-700' : 'text-emerald-700'}>{formatValue('money', row.diff)}</span>
        ),
      },
    ],
    [lang],
  )
  return (
    <ReportTable
      columns={columns}
      rows={rows}
      rowKey="check_key"
      noExport
      rowProps={({ check_key }) => ({ 'data-testid': `recon-row-${check_key}` })}
    />
  )
}
