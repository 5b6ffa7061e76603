import { CircleCheck, MessageCircle } from 'lucide-react'
import type { ServiceRequest } from '../../foundation/backend/schema'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { supportWhatsAppLink } from '../../foundation/reference/publisher'
import { useLanguage } from '../../foundation/text/language'
import { serviceRequestWhatsAppText } from './serviceRequestWhatsAppText'
import { requestText } from './texts'

interface RequestReceivedProps {
  request: ServiceRequest
  company: string
  onAnother: () => void
}

/** Stands in place of the form once a request was sent. */
export function RequestReceived({ request, company, onAnother }: RequestReceivedProps) {
  const { lang } = useLanguage()
  const { kind, title, form } = request
  return (
    <section
      role="status"
      data-testid="service-request-received"
      className={`${cardCls} grid justify-items-center gap-2 px-4 py-10 text-center text-sm leading-6 text-slate-600`}
    >
      <CircleCheck aria-hidden className="size-10 text-emerald-700" />
      <h2 className="text-base font-semibold text-slate-900">{requestText(lang, 'received')}</h2>
      <p className="max-w-prose text-balance">{requestText(lang, 'received_d')}</p>
      <div className="mt-3 flex flex-wrap justify-center gap-3">
        <a
          href={supportWhatsAppLink(serviceRequestWhatsAppText({ ...form, kind, title }, lang, company))}
          target="_blank"
          rel="noopener noreferrer"
          data-testid="service-request-notify"
          className={secondaryBtnCls}
        >
          <MessageCircle aria-hidden className="size-4" />
          {requestText(lang, 'notify')}
        </a>
        <button type="button" data-testid="service-request-another" onClick={onAnother} className={secondaryBtnCls}>
          {requestText(lang, 'another')}
        </button>
      </div>
    </section>
  )
}
