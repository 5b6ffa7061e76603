/*
 * Draws the company's key figures as buttons that lead to the screens behind them. The definitions
 * in EXECUTIVE_KPIS decide the order, label, format and target; the parent supplies the values and
 * the permitted views. While nothing is known and nothing has failed the strip is loading. After
 * that, figures without a number are named in a notice with a retry button, and the rest stay
 * usable.
 */
import { RotateCw } from 'lucide-react'
import { Notice } from '../../foundation/kit/notices/Notice'
import { cardCls, compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, formatPercent, SAR } from '../../foundation/text/numbers'
import type { Navigation } from '../../foundation/workspace'
import { EXECUTIVE_KPIS, type ExecutiveKpi } from './executiveKpis'
import { hubText } from './texts'

/**
 * The keys are the values that a definition's shown can take.
 */
const FORMATS = { money: SAR, number: formatInt, percent: formatPercent }
const KEYS = Object.keys(EXECUTIVE_KPIS) as ExecutiveKpi[]

interface ExecutiveStripProps {
  /** Null until they are known; one that couldn't be worked out is null itself. */
  figures: Record<ExecutiveKpi, number | null> | null
  /** The last attempt failed. */
  failed?: boolean
  /**
   * Asks the parent for another attempt; the strip fetches nothing itself.
   */
  onRetry: () => void
  allowedViews: readonly string[]
  onGo: Navigation['goTab']
}

/** The company in twelve figures; each opens the screen behind it. */
export function ExecutiveStrip({ figures, failed = false, onRetry, allowedViews, onGo }: ExecutiveStripProps) {
  const { t, lang } = useLanguage()
  // A failure ends the loading state even without figures, so dashes and the notice replace the
  // ellipses.
  const loading = !figures && !failed
  // Tests for a number, not for truth, so a figure of 0 counts as known. With null figures after a
  // failure every key is missing, and the notice says so in one sentence instead of listing them.
  const missing = loading ? [] : KEYS.filter(key => typeof figures?.[key] !== 'number')
  return (
    <section data-testid="executive-strip" aria-busy={loading}>
      <div className="mb-3 flex flex-wrap items-baseline gap-x-3">
        <h2 className="font-semibold text-slate-900">{hubText(lang, 'title')}</h2>
        <p className="text-slate-600 text-xs">{hubText(lang, 'vat')}</p>
      </div>
      {missing.length > 0 && (
        <Notice
          tone="warn"
          role="alert"
          testId="kpi-missing"
          className="mb-3"
          action={
            <button
              type="button"
              data-testid="kpi-retry"
              onClick={onRetry}
              className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
            >
              <RotateCw aria-hidden className="size-3.5" />
              {t('ss_retry')}
            </button>
          }
        >
          {missing.length === KEYS.length
            ? hubText(lang, 'none')
            : fillTemplate(hubText(lang, 'missing'), {
                figures: joinNames(
                  missing.map(key => EXECUTIVE_KPIS[key][lang]),
                  lang,
                ),
              })}
        </Notice>
      )}
      <div className="grid grid-cols-2 gap-3 md:grid-cols-4 2xl:grid-cols-6">
        {KEYS.map(key => {
          // What remains in label after the settings are taken out are the names by language, read
          // below as label[lang].
          const { view, shown, alert = false, ofMonth = false, ...label } = EXECUTIVE_KPIS[key]
          const figure = figures?.[key]
          // Marks a figure as alarming when it is known and not 0: with alert set, 3 turns the
          // card red, while 0 and null leave it plain.
          const alarming = alert && !!figure
          // Disabled when the user may not open the view, though the figure still shows. A figure
          // of the month also passes openId 'month', so the target can open on that period.
          return (
            <button
              key={key}
              type="button"
              data-testid={`kpi-${key}`}
              disabled={!allowedViews.includes(view)}
              onClick={() => onGo(view, ofMonth ? { tab: view, openId: 'month' } : undefined)}
              className={`${cardCls} p-3 text-start transition-colors not-disabled:cursor-pointer not-disabled:hover:border-brand ${alarming ? 'border-rose-300! bg-rose-50!' : ''}`}
            >
              <span className="block truncate text-xs text-slate-600">{label[lang]}</span>
              <bdi dir="ltr" className={`text-lg font-semibold ${alarming ? 'text-rose-800' : 'text-slate-900'}`}>
                {typeof figure === 'number' ? FORMATS[shown](figure) : loading ? '…' : '—'}
              </bdi>
            </button>
          )
        })}
      </div>
    </section>
  )
}
