/*
 * Shows a company's phone and e-mail and offers a link for each that can be used. One check of the
 * number decides three things together: how it is written, whether a warning appears and whether
 * there is a WhatsApp link. The mail link depends only on there being an address.
 */
import { Mail, MessageCircle } from 'lucide-react'
import type { TenantCompany } from '../../foundation/backend/schema'
import { Facts } from '../../foundation/kit/Facts'
import { Notice } from '../../foundation/kit/notices/Notice'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { isSaudiMobile, phoneDigits, whatsAppLink } from '../../foundation/reference/phoneNumbers'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { consoleText } from '../texts'
import { companyText } from './texts'

/** The ways to reach a company's owner. */
export function TenantContactTab({ company }: { company: TenantCompany }) {
  const { lang } = useLanguage()
  const { email, full_name } = company
  const phone = company.phone ?? ''
  // A number that passes is shown as + and its digits; one that fails is shown as it was entered,
  // so that the operator can see what is wrong with it, and an empty one as a dash.
  const reachable = isSaudiMobile(phone)
  // Without a name the trim removes the space left at the end of the greeting.
  const greeting = `${companyText(lang, 'wa_hello')} ${full_name ?? ''}`.trim()
  return (
    <div className="grid gap-5">
      <Facts
        rows={[
          [consoleText(lang, 'phone'), ltr(reachable ? `+${phoneDigits(phone)}` : phone || '—')],
          [consoleText(lang, 'email'), ltr(email ?? '—')],
        ]}
      />
      {!reachable && <Notice tone="warn">{companyText(lang, 'phone_invalid')}</Notice>}
      <div className="flex flex-wrap gap-3">
        {reachable && (
          <a
            data-testid="wa-hello"
            href={whatsAppLink(phone, greeting)}
            target="_blank"
            rel="noopener noreferrer"
            className={secondaryBtnCls}
          >
            <MessageCircle aria-hidden className="size-4" />
            {companyText(lang, 'wa_open')}
          </a>
        )}
        {email && (
          <a href={`mailto:${email}`} className={secondaryBtnCls}>
            <Mail aria-hidden className="size-4" />
            {companyText(lang, 'send_email')}
          </a>
        )}
      </div>
    </div>
  )
}
