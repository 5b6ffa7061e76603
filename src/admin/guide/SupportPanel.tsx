/*
 * Shows the operator's phone number and email address, and a button that opens WhatsApp with a
 * question already written. The contacts come from the publisher store, the company's name from
 * the caller.
 */
import { MessageCircle } from 'lucide-react'
import { cardCls, primaryBtnCls } from '../../foundation/kit/theme'
import { callLink } from '../../foundation/reference/phoneNumbers'
import { publisherStore, supportWhatsAppLink } from '../../foundation/reference/publisher'
import { useStore } from '../../foundation/store'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { guideText } from './texts'

/** How to reach those who run the system. */
export function SupportPanel({ company }: { company: string }) {
  const { lang } = useLanguage()
  // Without an email address its link is left out; the phone number is shown without such a check.
  const { supportPhone, supportEmail } = useStore(publisherStore, contacts => contacts)
  // An empty company name gives way to a general word in the same language: "Question from a
  // customer about the system". `supportWhatsAppLink` puts the sentence into the `text` parameter
  // of the address.
  const question = fillTemplate(guideText(lang, 'question_from'), { company: company || guideText(lang, 'a_customer') })
  return (
    <section className={`${cardCls} grid justify-items-start gap-4 p-5 text-sm leading-6 text-slate-700`}>
      <h2 className="text-base font-semibold text-slate-900">{guideText(lang, 'contact')}</h2>
      <p className="grid text-base font-medium text-slate-900">
        <a href={callLink(supportPhone)} className="hover:text-brand">
          <bdi dir="ltr">{supportPhone}</bdi>
        </a>
        {supportEmail && (
          <a href={`mailto:${supportEmail}`} className="hover:text-brand">
            <bdi dir="ltr">{supportEmail}</bdi>
          </a>
        )}
      </p>
      <a
        href={supportWhatsAppLink(question)}
        target="_blank"
        rel="noopener noreferrer"
        data-testid="guide-whatsapp"
        className={primaryBtnCls}
      >
        <MessageCircle aria-hidden className="size-4" />
        {guideText(lang, 'ask')}
      </a>
      <p>{guideText(lang, 'expansions')}</p>
    </section>
  )
}
