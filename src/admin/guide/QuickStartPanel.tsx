/*
 * Lays out two fixed lists in the current language: the first steps as numbered cards, and below
 * them the common questions, each with an answer to unfold. All texts come from the content
 * module, so new steps or questions need no change here.
 */
import { ChevronDown } from 'lucide-react'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { GUIDE_FAQ, GUIDE_QUICK_START } from './content/firstSteps'
import { guideText } from './texts'

/** The way from an empty system to daily work, and what users ask on it. */
export function QuickStartPanel() {
  // The English title or question is the key of its entry, so it must be unique in its list. As it
  // doesn't change with the language, an unfolded answer stays unfolded after a switch. The
  // browser keeps that state in `<details>`; it is lost when the panel is unmounted.
  const { lang } = useLanguage()
  return (
    <div className="grid grid-cols-1 gap-6 text-sm leading-6 text-slate-700">
      <ol className="grid gap-3 md:grid-cols-2">
        {GUIDE_QUICK_START.map(({ title, text }) => (
          <li key={title.en} className={`${cardCls} p-4`}>
            <h2 className="mb-1 text-base font-semibold text-slate-900">{title[lang]}</h2>
            <p>{text[lang]}</p>
          </li>
        ))}
      </ol>
      <section>
        <h2 className="mb-2 text-base font-semibold text-slate-900">{guideText(lang, 'questions')}</h2>
        <div className={`${cardCls} divide-y divide-slate-100`}>
          {GUIDE_FAQ.map(({ q, a }) => (
            <details key={q.en} data-testid="guide-question" className="group">
              <summary className="flex cursor-pointer list-none items-center gap-3 px-4 py-3 font-medium text-slate-900 hover:bg-slate-50 [&::-webkit-details-marker]:hidden">
                <span className="grow">{q[lang]}</span>
                <ChevronDown
                  aria-hidden
                  className="size-4 shrink-0 text-slate-400 transition-transform group-open:rotate-180"
                />
              </summary>
              <p className="max-w-prose px-4 pb-4">{a[lang]}</p>
            </details>
          ))}
        </div>
      </section>
    </div>
  )
}
