import { Construction } from 'lucide-react'
import { cardCls } from './theme'

/** Stands at the place of a screen that isn't built yet, with its name. */
export function ComingScreen({ id, ar, en }: { id: string; ar: string; en: string }) {
  return (
    <section
      data-testid={`coming-${id}`}
      className={`${cardCls} grid min-h-64 place-content-center justify-items-center gap-2 p-8 text-center`}
    >
      <Construction aria-hidden className="size-8 text-slate-400" />
      <h1 lang="ar" dir="rtl" className="text-lg font-semibold text-slate-900">
        {ar}
      </h1>
      <p lang="en" dir="ltr" className="text-slate-600">
        {en}
      </p>
    </section>
  )
}
