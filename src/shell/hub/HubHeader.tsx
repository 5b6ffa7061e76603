import { Building2 } from 'lucide-react'
import { HubArt } from '../../foundation/collaboration/cards'
import type { HubNews } from '../../foundation/collaboration/jsonColumns'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { NewsTicker } from './NewsTicker'

/** What this place is, and the news. These have their room before they are known, and on a phone none if there are none. */
export function HubHeader({ news }: { news: HubNews | null | undefined }) {
  const { t } = useLanguage()
  return (
    <header
      className={`${cardCls} flex flex-wrap items-center gap-x-6 gap-y-2 bg-linear-to-l from-brand-soft to-white px-4 py-2.5 rtl:bg-linear-to-r`}
    >
      <div className="flex items-center gap-3">
        <span className="grid size-10 shrink-0 place-content-center rounded-xl bg-brand text-white">
          <Building2 aria-hidden className="size-5" />
        </span>
        <div>
          <h1 data-testid="hub-title" className="font-semibold text-lg text-slate-900 leading-6">
            {t('hub_title')}
          </h1>
          <p data-testid="hub-subtitle" className="text-slate-600 text-xs">
            {t('ss_subtitle')}
          </p>
        </div>
      </div>
      <div className={`h-8 min-w-0 grow basis-72 ${news ? 'max-xl:empty:hidden' : ''}`}>
        {news && <NewsTicker news={news} variant="hub" />}
      </div>
      <HubArt name="hero/shared-services" className="size-12 max-xl:hidden" />
    </header>
  )
}
