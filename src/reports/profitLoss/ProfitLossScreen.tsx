/*
 * Lays out the profit and loss page: choices of period and basis, the statement with its summary,
 * the cycle section, the diagnosis and the print preview. Mode and year belong to the caller,
 * because they decide which figures are loaded; the basis is kept here, as it only changes how
 * loaded figures are read. Figures become period columns, then figures per period, then a
 * statement that summary, table and print share. The diagnosis has its own data and doesn't depend
 * on the chosen year.
 */
import { ChartLine, Eye } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { DiagnosisPanel } from '../../foundation/dashboard/DiagnosisPanel'
import { YearStepper } from '../../foundation/forms/YearStepper'
import { Segments } from '../../foundation/kit/Segments'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageBody, PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { AfterAllCosts } from './AfterAllCosts'
import { CycleSection } from './CycleSection'
import { cycleColumns, PERIOD_MODES, type PeriodMode } from './cycleColumns'
import { diagnoseMonth } from './diagnoseMonth'
import type { ProfitAndLoss } from './jsonColumns'
import { PlPrintPreview } from './PlPrintPreview'
import { PlSummary } from './PlSummary'
import { PL_BASES, type PlBasis, plPeriodFigures, plStatement } from './plStatement'
import { QuarterStrip } from './QuarterStrip'
import { StatementTable } from './StatementTable'
import { profitLossText } from './texts'
import { useComparedMonth } from './useComparedMonth'
import { useKept } from './useKept'

interface ProfitLossScreenProps {
  mode: PeriodMode
  onMode: (mode: PeriodMode) => void
  /**
   * Ends the range in yearly mode, where it is the last of five years side by side: 2024 stands
   * for 2020 to 2024.
   */
  year: number
  onYear: (year: number) => void
  /** Those of the mode and the year; null until they are known. */
  figures: ProfitAndLoss | null
  /** Asks for them again, after they couldn't be read. */
  onRetry?: () => void
}

/** What the company earned, period by period, what its money went into, and why the last month differs. */
export function ProfitLossScreen({ mode, onMode, year, onYear, figures, onRetry }: ProfitLossScreenProps) {
  const { t, lang } = useLanguage()
  const [basis, setBasis] = useState<PlBasis>('accrual')
  const [previewing, setPreviewing] = useState(false)

  // Mode and columns are bundled with the figures they were built for. When the user switches from
  // months to years, the old figures can thus stay in view under their own labels until the new
  // ones arrive. The periods hold what both bases need, so switching the basis needs no new
  // answer.
  const answer = useMemo(() => {
    if (!figures) return null
    const columns = cycleColumns(mode, year, lang)
    return { mode, figures, columns, periods: columns.map(column => plPeriodFigures(figures, column)) }
  }, [figures, mode, year, lang])
  // Unlike `answer`, which is null while a question is open, this still holds the previous one.
  // Use `shown` for what is displayed, and `answer` to tell whether it belongs to the current
  // choice.
  const shown = useKept(answer)
  // Takes neither mode nor year, so the diagnosis stays usable while the statement is loading or
  // has failed.
  const compared = useComparedMonth()
  // Lets the "why" button in the summary scroll down to the diagnosis panel.
  const diagnosis = useRef<HTMLElement>(null)

  const labels = shown?.columns.map(({ label }) => label) ?? []
  // Worked out at each render from the kept periods, so a change of basis applies at once, even to
  // figures that are waiting to be replaced.
  const statement = shown && plStatement(shown.periods, basis)
  const basisName = t(`pl_${basis}`)
  // Follows the mode of the figures in view rather than the one just selected, so that the title
  // fits the number below it.
  const total = t(shown?.mode === 'yearly' ? 'net_profit' : 'year_net_profit')
  // By documents the net profit leaves out purchases and payroll, and the title has to say so. On
  // the cash basis it covers what moved in the cash book, and needs no such addition.
  const netProfit = basis === 'cash' ? total : `${total} ${profitLossText(lang, 'before_costs')}`
  // Stands under the toolbar and also goes to the print preview, so both explain the basis in the
  // same words.
  const note =
    basis === 'cash'
      ? `${t('liquid_profit_note')} ${profitLossText(lang, 'no_profit')}`
      : profitLossText(lang, 'what_counts')

  // A failure comes before kept figures: once `onRetry` is given, the old statement gives way to
  // the retry notice. Otherwise kept figures stay, dimmed while `answer` is null, and the loading
  // view appears only if there are none. The preview button is disabled without a current answer,
  // so old figures aren't printed under a new year.
  return (
    <div data-testid="pl-screen" className="grid grid-cols-1 gap-4">
      <PageHeading
        icon={ChartLine}
        title={t('pl_title')}
        subtitle={`${basisName} · ${mode === 'yearly' ? t('pl_yearly') : year}`}
        actions={
          <button type="button" disabled={!answer} onClick={() => setPreviewing(true)} className={secondaryBtnCls}>
            <Eye aria-hidden className="size-4" />
            {t('print_preview')}
          </button>
        }
      />
      <PageBody>
        <div className={`${cardCls} grid gap-2 p-3`}>
          <div data-testid="pl-toolbar" className="flex flex-wrap items-center gap-x-4 gap-y-2">
            <span className="text-slate-600 text-sm max-sm:hidden">{t('pl_period_mode')}</span>
            <Segments
              label={t('pl_period_mode')}
              testId="pl-period"
              options={PERIOD_MODES.map(key => ({ key, label: t(`pl_${key}`) }))}
              selected={mode}
              onSelect={onMode}
            />
            {mode !== 'yearly' && <YearStepper year={year} onYear={onYear} />}
            <span className="grow" />
            <Segments
              label={t('pl_basis')}
              testId="pl-basis"
              options={PL_BASES.map(key => ({ key, label: t(`pl_${key}`) }))}
              selected={basis}
              onSelect={setBasis}
            />
          </div>
          <p className="text-slate-600 text-xs leading-5">{note}</p>
        </div>
        {onRetry ? (
          <NotLoaded id="pl" onRetry={onRetry} />
        ) : shown && statement ? (
          <div aria-busy={!answer} className="grid grid-cols-1 gap-4 transition-opacity aria-busy:opacity-50">
            <PlSummary title={netProfit} {...statement}>
              {basis === 'accrual' && compared.comparison && (
                <AfterAllCosts
                  comparison={compared.comparison}
                  onWhy={() => diagnosis.current?.scrollIntoView({ behavior: 'smooth' })}
                />
              )}
            </PlSummary>
            {shown.mode === 'monthly' && <QuarterStrip months={statement.net.amounts} />}
            <StatementTable labels={labels} rows={[...statement.parts, statement.net]} />
            <CycleSection figures={shown.figures} columns={shown.columns} />
          </div>
        ) : (
          <ScreenLoading />
        )}
        <DiagnosisPanel
          ref={diagnosis}
          texts={{
            title: t('diag_title'),
            basis: t('diag_basis_note'),
            empty: t('diag_no_data'),
            drivers: t('diag_drivers_title'),
            net: t('cyc_net'),
          }}
          {...compared}
          diagnose={({ cur, prev }) => diagnoseMonth(cur, prev, { lang, fmt: SAR })}
        />
      </PageBody>
      {previewing && statement && (
        <PlPrintPreview
          title={`${t('pl_title')} (${basisName}) — ${year}`}
          heading={`${t('pl_title')} — ${basisName}`}
          note={note}
          labels={labels}
          rows={[...statement.parts, statement.net]}
          onClose={() => setPreviewing(false)}
        />
      )}
    </div>
  )
}
