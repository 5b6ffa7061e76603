import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { manufacturingText } from './texts'

const PARTS = ['material', 'labor', 'overhead', 'total', 'unit'] as const

interface BatchCostProps {
  title: string
  costs: Record<(typeof PARTS)[number], number | null>
  testId: string
}

/** What a batch costs, part by part, and a piece of it. */
export function BatchCost({ title, costs, testId }: BatchCostProps) {
  const { lang } = useLanguage()
  return (
    <section data-testid={testId} className="rounded-lg bg-slate-50 px-3 py-2.5">
      <h3 className="mb-1.5 font-medium text-slate-600 text-sm">{title}</h3>
      <dl className="flex flex-wrap gap-x-6 gap-y-1.5 text-sm">
        {PARTS.map(part => (
          <div key={part} className={part === 'unit' ? 'font-semibold text-slate-900' : 'text-slate-700'}>
            <dt className="text-slate-600 text-xs">{manufacturingText(lang, `c_${part}`)}</dt>
            <dd dir="ltr" className="text-end">
              {costs[part] === null ? '—' : SAR(costs[part])}
            </dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
