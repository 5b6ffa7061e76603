import { Clock } from 'lucide-react'
import { useLanguage } from '../text/language'
import { PageHeading } from './PageHeading'
import { cardCls } from './theme'

/** Stands at the place of a screen that isn't built yet, under its name. */
export function ComingScreen({ id, title }: { id: string; title: string }) {
  const { t } = useLanguage()
  return (
    <div data-testid={`coming-${id}`} className="grid gap-3">
      <PageHeading title={title} />
      <p className={`${cardCls} grid min-h-56 place-content-center justify-items-center gap-3 text-slate-600`}>
        <Clock aria-hidden className="size-7 text-slate-400" />
        {t('coming_soon')}
      </p>
    </div>
  )
}
