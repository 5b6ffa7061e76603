/*
 * Explains in a card why one month's profit differs from that of the month before. The panel first
 * asks for figures to learn which months have data, and settles on the picked month or a default.
 * `Diagnosis` then asks for the two months compared, and turns the answer into a headline, notices
 * and a table of drivers. Both questions can be pending or fail on their own, and both show that
 * through `Waiting`.
 */
import { Stethoscope } from 'lucide-react'
import { useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/Notice'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { TableBox } from '../../foundation/kit/TableBox'
import { cardCls, inputCls, tableCls } from '../../foundation/kit/theme'
import { periodRange } from '../../foundation/reports/periods'
import { monthKey } from '../../foundation/reports/series'
import { MONTH_NAMES, todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { classifyExpense } from './classifyExpense'
import { diagnoseMonth, signedText } from './diagnoseMonth'
import { defaultDiagnosisMonth, monthComparison, previousMonth } from './monthComparison'

/** The days of a month and of the one before. */
const comparedDays = (month: string) => ({
  p_from: `${previousMonth(month)}-01`,
  p_to: periodRange('month', { today: `${month}-01` }).to,
})

/** Why a month earned more or less than the one before. */
export function ProfitDiagnosisPanel() {
  // `comparedDays` spans two months: for 2026-05 it starts on 2026-04-01 and ends with May, so one
  // question brings both sides of the comparison.
  const { t, lang } = useLanguage()
  const [picked, setPicked] = useState('')
  const today = todayISO()
  // All months come with any question. This one is mostly the first that is explained.
  const { figures, failed, retry } = useFigures('profit_and_loss', comparedDays(previousMonth(today)))
  // Until the first answer is there the list is empty, which leaves nothing to choose from.
  const months = figures?.monthsWithData ?? []
  // A pick counts only while it is among the months with data; otherwise the default applies
  // again. The select therefore can't hold a month that it has no option for.
  const month = months.includes(picked) ? picked : defaultDiagnosisMonth(months, today)
  // Month keys are year and month: `2026-05` gives 5, then index 4 in the names counted from 0,
  // and so "May 2026".
  const nameOf = (key: string) => `${MONTH_NAMES[lang][Number(key.slice(5)) - 1]} ${key.slice(0, 4)}`

  // The order of the cases matters. A known month is explained at once, missing figures mean
  // waiting or a failed question, and only an answer without a usable month says that there is no
  // data.
  return (
    <section data-testid="diag-panel" className={`${cardCls} grid grid-cols-1 gap-3 p-4`}>
      <header className="flex flex-wrap items-center gap-3">
        <span className="grid size-10 shrink-0 place-content-center rounded-xl bg-brand-soft text-brand">
          <Stethoscope aria-hidden className="size-5.5" />
        </span>
        <div className="min-w-0 flex-1 basis-60">
          <h2 data-testid="diag-title" className="font-semibold text-slate-900">
            {t('diag_title')}
          </h2>
          <p className="text-slate-600 text-xs leading-5">{t('diag_basis_note')}</p>
        </div>
        {month && (
          <label className="flex items-center gap-2 text-slate-600 text-sm">
            {t('diag_month')}
            <select
              data-testid="diag-month"
              value={month}
              onChange={({ target }) => setPicked(target.value)}
              className={`${inputCls} w-auto!`}
            >
              {months.map(key => (
                <option key={key} value={key}>
                  {nameOf(key)}
                </option>
              ))}
            </select>
          </label>
        )}
      </header>
      {month ? (
        <Diagnosis month={month} isPartial={month === monthKey(today)} nameOf={nameOf} />
      ) : !figures ? (
        <Waiting onRetry={failed ? retry : undefined} />
      ) : (
        <p data-testid="diag-empty" className="py-6 text-center text-slate-600 text-sm">
          {t('diag_no_data')}
        </p>
      )}
    </section>
  )
}

/**
 * Whether `onRetry` is given decides the look: with it the question has failed and can be
 * repeated, without it the answer is still on its way.
 */
const Waiting = ({ onRetry }: { onRetry: (() => void) | undefined }) =>
  onRetry ? <NotLoaded id="diag" onRetry={onRetry} /> : <ScreenLoading />

interface DiagnosisProps {
  month: string
  /**
   * True for the current calendar month, whose figures can still grow, so that a drop may only
   * mean that days are missing.
   */
  isPartial: boolean
  nameOf: (month: string) => string
}

/**
 * A component of its own because it asks its question with a hook, which can't be called
 * conditionally in the panel. Being rendered only with a month, it can rely on having one.
 */
function Diagnosis({ month, isPartial, nameOf }: DiagnosisProps) {
  const { t, lang } = useLanguage()
  const { figures, failed, retry } = useFigures('profit_and_loss', comparedDays(month))
  // Must stay below the hooks, which React needs in the same order at every render.
  if (!figures) return <Waiting onRetry={failed ? retry : undefined} />

  // `cur` and `prev` are the two sides of the comparison, and `prevKey` names the earlier month
  // for the headings below.
  const { cur, prev, prevKey } = monthComparison(figures, classifyExpense, month)
  const { headline, rules, drivers, delta } = diagnoseMonth(cur, prev, { lang, fmt: SAR })
  // Colours by the sign of the change: above 0 green, below 0 red, and exactly 0 grey.
  const changeLook = (change: number) =>
    change > 0 ? 'text-emerald-700' : change < 0 ? 'text-rose-700' : 'text-slate-500'
  // Drivers keep their own `prev` and `cur`, and their contribution becomes the change. The net
  // row comes last and carries the difference in profit. Its key `net` also selects the footer
  // look, so no driver may use that key.
  const rows = [
    ...drivers.map(({ key, label, contribution, ...amounts }) => ({ key, label, ...amounts, change: contribution })),
    { key: 'net', label: t('cyc_net'), prev: prev.net, cur: cur.net, change: delta },
  ]
  const number = `${tableCls.cell} ${tableCls.number}`
  // The arrow points in the reading direction, from the earlier month to the later: right in
  // English, left otherwise.
  return (
    <>
      <p className="text-slate-600 text-sm">
        {t('diag_vs')}: <strong>{nameOf(prevKey)}</strong> {lang === 'en' ? '→' : '←'} <strong>{nameOf(month)}</strong>
      </p>
      {isPartial && (
        <Notice tone="warn" testId="diag-partial">
          {t('diag_partial')}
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
      <h3 className="mt-1 font-semibold text-slate-900 text-sm">{t('diag_drivers_title')}</h3>
      <TableBox className="rounded-lg border border-slate-200">
        <table data-testid="diag-drivers" className={`${tableCls.table} min-w-[520px] table-fixed`}>
          <thead className={tableCls.head}>
            <tr>
              <th scope="col" className={`${tableCls.heading} w-[34%] text-start`}>
                {t('diag_item')}
              </th>
              {[nameOf(prevKey), nameOf(month), t('diag_impact')].map(heading => (
                <th key={heading} scope="col" className={`${tableCls.heading} ${tableCls.number} w-[22%]`}>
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
