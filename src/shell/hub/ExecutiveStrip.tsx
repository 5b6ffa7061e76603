import { useMemo } from 'react'
import type { ViewKey } from '../../foundation/access/views'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, formatPercent, SAR } from '../../foundation/text/numbers'
import { EXECUTIVE_KPIS, type ExecutiveInput, type ExecutiveKpi, executiveKpis } from './executiveKpis'

const FORMATS = { money: SAR, number: formatInt, percent: formatPercent }

interface ExecutiveStripProps {
  input: ExecutiveInput
  /** The rows aren't there yet: better no figure than a wrong one. */
  loading?: boolean
  allowedViews: readonly string[]
  onGo: (view: ViewKey) => void
}

/** The company in twelve figures; each opens the screen behind it. */
export function ExecutiveStrip({ input, loading = false, allowedViews, onGo }: ExecutiveStripProps) {
  const { lang } = useLanguage()
  const figures = useMemo(() => executiveKpis(input), [input])
  return (
    <section data-testid="executive-strip" aria-busy={loading}>
      <h2 className="mb-3 font-semibold text-slate-900">{lang === 'en' ? 'Executive summary' : 'الملخص التنفيذي'}</h2>
      <div className="grid grid-cols-2 gap-3 md:grid-cols-4 2xl:grid-cols-6">
        {(Object.keys(EXECUTIVE_KPIS) as ExecutiveKpi[]).map(key => {
          const {
            view,
            shown,
            alert,
            ...label
          }: (typeof EXECUTIVE_KPIS)[ExecutiveKpi] & {
            view?: ViewKey
            alert?: boolean
          } = EXECUTIVE_KPIS[key]
          const alarming = !!alert && !loading && figures[key] > 0
          return (
            <button
              key={key}
              type="button"
              data-testid={`kpi-${key}`}
              disabled={!view || !allowedViews.includes(view)}
              onClick={() => view && onGo(view)}
              className={`${cardCls} p-3 text-start transition-colors not-disabled:cursor-pointer not-disabled:hover:border-brand ${alarming ? 'border-rose-300! bg-rose-50!' : ''}`}
            >
              <span className="block truncate text-xs text-slate-600">{label[lang]}</span>
              <bdi dir="ltr" className={`text-lg font-semibold ${alarming ? 'text-rose-800' : 'text-slate-900'}`}>
                {loading ? '…' : FORMATS[shown](figures[key])}
              </bdi>
            </button>
          )
        })}
      </div>
    </section>
  )
}
