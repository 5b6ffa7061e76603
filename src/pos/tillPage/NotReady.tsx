import { MonitorOff } from 'lucide-react'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { tillText } from './texts'

/** Stands in place of the till on a device that has nothing to sell from. */
export function NotReady() {
  const { lang } = useLanguage()
  return (
    <main data-testid="till-empty" className="grid min-h-dvh place-items-center p-4">
      <div className={`${cardCls} grid max-w-lg justify-items-center gap-3 p-8 text-center`}>
        <MonitorOff aria-hidden className="size-10 text-brand" />
        <h1 className="font-semibold text-slate-900 text-xl">{tillText(lang, 'not_ready')}</h1>
        <p className="text-slate-700 leading-7">{tillText(lang, 'how_to_prepare')}</p>
        <a href="/" className={`${secondaryBtnCls} mt-2 min-h-12`}>
          {tillText(lang, 'back')}
        </a>
      </div>
    </main>
  )
}
