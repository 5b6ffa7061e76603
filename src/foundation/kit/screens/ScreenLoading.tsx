import { cardCls } from '../theme'
import { Outline } from './Outline'

/** Stands at the place of a screen that is on its way: figures, what they are sought by, and records. */
export const ScreenLoading = () => (
  <div data-testid="screen-loading" className="grid animate-appear gap-1.5">
    <span aria-hidden className={`${cardCls} h-11.5`} />
    <span aria-hidden className="h-9.5 w-64 max-w-full rounded-lg bg-slate-200/60" />
    <div className={cardCls}>
      <Outline />
    </div>
  </div>
)
