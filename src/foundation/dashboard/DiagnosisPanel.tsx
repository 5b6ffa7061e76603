import { Stethoscope } from 'lucide-react'
import type { Ref } from 'react'
import { monthText, signedText } from '../charts/monthChanges'
import { monthKey } from '../charts/series'
import { Notice } from '../kit/notices/Notice'
import { NotLoaded } from '../kit/screens/NotLoaded'
import { ScreenLoading } from '../kit/screens/ScreenLoading'
import { cardCls, inputCls, tableCls } from '../kit/theme'
import { TableBox } from '../lists/table/TableBox'
import { todayISO } from '../text/dates'
import { useLanguage } from '../text/language'
import { SAR } from '../text/numbers'
import type { MonthDiagnosis } from './monthDiagnosis'
import { dashboardText } from './texts'

/** A month beside the one before it, and what came of both. */
interface Compared {
  key: string
  prevKey: string
  cur: { net: number }
  prev: { net: number }
}

interface DiagnosisPanelProps<Comparison extends Compared> {
  ref?: Ref<HTMLElement>
  /** What the panel is about, and what it calls the result and what moved it. */
  texts: { title: string; basis: string; empty: string; drivers: string; net: string }
  /** Those with any figures, the latest first; unknown at first. */
  months: readonly string[] | undefined
  month: string | undefined
  onMonth: (month: string) => void
  comparison: Comparison | null
  /** The comparison is still that of another month. */
  stale: boolean
  onRetry?: () => void
  diagnose: (comparison: Comparison) => MonthDiagnosis
}

/** Why a month earned more or less than the one before. */
export function DiagnosisPanel<Comparison extends Compared>({
  ref,
  texts,
  months,
  month,
  onMonth,
  comparison,
  stale,
  onRetry,
  diagnose,
}: DiagnosisPanelProps<Comparison>) {
  const { lang } = useLanguage()
  return (
    <section
      ref={ref}
      data-testid="diag-panel"
      className={`${cardCls} grid scroll-mt-[calc(var(--page-top)+1rem)] grid-cols-1 gap-3 p-4`}
    >
      <header className="flex flex-wrap items-center gap-3">
        <span className="grid size-10 shrink-0 place-content-center rounded-xl bg-brand-soft text-brand">
          <Stethoscope aria-hidden className="size-5.5" />
        </span>
        <div className="min-w-0 flex-1 basis-60">
          <h2 data-testid="diag-title" className="font-semibold text-slate-900">
            {texts.title}
          </h2>
          <p className="text-slate-600 text-xs leading-5">{texts.basis}</p>
        </div>
        {month && (
          <label className="flex items-center gap-2 text-slate-600 text-sm">
            {dashboardText(lang, 'month')}
            <select
              data-testid="diag-month"
              value={month}
              onChange={({ target }) => onMonth(target.value)}
              className={`${inputCls} w-auto!`}
            >
              {months?.map(key => (
                <option key={key} value={key}>
                  {monthText(key, lang)}
                </option>
              ))}
            </select>
          </label>
        )}
      </header>
      {onRetry ? (
        <NotLoaded id="diag" onRetry={onRetry} />
      ) : comparison ? (
        <div aria-busy={stale} className="grid grid-cols-1 gap-3 transition-opacity aria-busy:opacity-50">
          <Diagnosis comparison={comparison} texts={texts} diagnosis={diagnose(comparison)} />
        </div>
      ) : months?.length === 0 ? (
        <p data-testid="diag-empty" className="py-6 text-center text-slate-600 text-sm">
          {texts.empty}
        </p>
      ) : (
        <ScreenLoading />
      )}
    </section>
  )
}

interface DiagnosisProps extends Pick<DiagnosisPanelProps<Compared>, 'texts'> {
  comparison: Compared
  diagnosis: MonthDiagnosis
}

function Diagnosis({ comparison, texts, diagnosis }: DiagnosisProps) {
  const { lang } = useLanguage()
  const { cur, prev } = comparison
  const [month, monthBefore] = [comparison.key, comparison.prevKey].map(key => monthText(key, lang))
  const { headline, rules, drivers, delta } = diagnosis
  const changeLook = (change: number) =>
    change > 0 ? 'text-emerald-700' : change < 0 ? 'text-rose-700' : 'text-slate-500'
  const rows = [
    ...drivers.map(({ key, label, contribution, ...amounts }) => ({ key, label, ...amounts, change: contribution })),
    { key: 'net', label: texts.net, prev: prev.net, cur: cur.net, change: delta },
  ]
  const number = `${tableCls.cell} ${tableCls.number}`
  return (
    <>
      <p className="text-slate-600 text-sm">
        {dashboardText(lang, 'comparing')}: <strong>{monthBefore}</strong> {lang === 'en' ? '→' : '←'}{' '}
        <strong>{month}</strong>
      </p>
      {comparison.key === monthKey(todayISO()) && (
        <Notice tone="warn" testId="diag-partial">
          {dashboardText(lang, 'partial_month')}
        </Notice>
      )}
      <Notice tone={headline.tone} title={headline.text} testId="diag-headline">
        {headline.detail}
      </Notice>
      {rules.map(({ id, tone, text, detail }) => (
        <Notice key={id} tone={tone} testId={`diag-rule-${id}`}>
          {text}
          {detail && <span className="block">{detail}</span>}
        </Notice>
      ))}
      <h3 className="mt-1 font-semibold text-slate-900 text-sm">{texts.drivers}</h3>
      <TableBox className="rounded-lg border border-slate-200" leaving={[1, 2]}>
        <table data-testid="diag-drivers" className={`${tableCls.table} max-sm:text-xs`}>
          <thead className={tableCls.head}>
            <tr>
              <th scope="col" className={`${tableCls.heading} text-start`}>
                {dashboardText(lang, 'item')}
              </th>
              {[monthBefore, month, dashboardText(lang, 'impact')].map(heading => (
                <th key={heading} scope="col" className={`${tableCls.heading} ${tableCls.number}`}>
                  {heading}
                </th>
              ))}
            </tr>
          </thead>
          <tbody className={tableCls.body}>
            {rows.map(row => (
              <tr key={row.key} className={row.key === 'net' ? tableCls.foot : ''}>
                <th
                  scope="row"
                  className={`${tableCls.cell} text-start ${row.key === 'net' ? 'font-semibold' : 'font-normal'}`}
                >
                  {row.label}
                </th>
                <td className={number}>{SAR(row.prev)}</td>
                <td className={number}>{SAR(row.cur)}</td>
                <td className={`${number} ${changeLook(row.change)}`}>{signedText(row.change, SAR)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </TableBox>
    </>
  )
}
