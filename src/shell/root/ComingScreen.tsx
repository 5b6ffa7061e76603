import { Construction } from 'lucide-react'
import { NAV_VIEWS, type ViewKey } from '../../foundation/access/views'
import { cardCls } from '../../foundation/kit/theme'
import { translate } from '../../foundation/text/dictionary'

/** Stands at the place of a screen that isn't built yet. */
export function ComingScreen({ view }: { view: ViewKey }) {
  const label = NAV_VIEWS.find(({ key }) => key === view)?.labelKey ?? view
  return (
    <section
      data-testid={`coming-${view}`}
      className={`${cardCls} grid min-h-64 place-content-center justify-items-center gap-2 p-8 text-center`}
    >
      <Construction aria-hidden className="size-8 text-slate-400" />
      <h2 lang="ar" dir="rtl" className="text-lg font-semibold text-slate-900">
        {translate('ar', label)}
      </h2>
      <p lang="en" dir="ltr" className="text-slate-600">
        {translate('en', label)}
      </p>
    </section>
  )
}
