/*
 * Shows a notice and a card for each entry of `GUIDE_ADDITIONS`, in the current language. A click
 * hands the wish up through `onAsk`; nothing is stored or sent here.
 */
import { Notice } from '../../foundation/kit/notices/Notice'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import type { ServiceRequestDraft } from '../serviceRequests/serviceRequest'
import { GUIDE_ADDITIONS } from './content/additions'
import { guideText } from './texts'

interface AdditionsPanelProps {
  /**
   * Gets the title as a plain string in the language shown at the click, not in both. The
   * integration card in English gives the kind `integration` and a title that begins with
   * "Integration with external systems", which stays English if the user switches the language
   * afterwards.
   */
  onAsk: (wish: Pick<ServiceRequestDraft, 'kind' | 'title'>) => void
}

/** Examples of what can be ordered. */
export function AdditionsPanel({ onAsk }: AdditionsPanelProps) {
  const { lang } = useLanguage()
  return (
    <div className="grid grid-cols-1 gap-3">
      <Notice tone="info">
        {guideText(lang, 'grows')} {guideText(lang, 'grows_list')}
      </Notice>
      <div className="grid gap-3 md:grid-cols-2">
        {GUIDE_ADDITIONS.map(({ id, kind, title, reason }) => (
          <section key={id} className={`${cardCls} flex flex-col items-start gap-3 p-4`}>
            <div className="grow">
              <h2 className="font-semibold text-slate-900">{title[lang]}</h2>
              <p className="text-sm leading-6 text-slate-700">{reason[lang]}</p>
            </div>
            <button
              type="button"
              data-testid={`guide-ask-${id}`}
              onClick={() => onAsk({ kind, title: title[lang] })}
              className={secondaryBtnCls}
            >
              {guideText(lang, 'request_this')}
            </button>
          </section>
        ))}
      </div>
    </div>
  )
}
