import { Mail, MessageCircle } from 'lucide-react'
import type { Employee } from '../foundation/backend/schema'
import { showToast } from '../foundation/kit/notices/toasts'
import { secondaryBtnCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { mailInvitation, whatsAppInvitation } from './invitation'
import { phoneText } from './texts'

interface SendInvitationProps {
  /** Begins the test ids. */
  id: string
  /** Without one the sender chooses it in the other program. */
  to: Employee | undefined
  text: string
  disabled?: boolean
}

/** Sends the app to an employee, by the ways that people use. */
export function SendInvitation({ id, to, text, disabled }: SendInvitationProps) {
  const { lang } = useLanguage()
  const open = (link: string | null, missing: 'no_phone' | 'no_email') =>
    link ? window.open(link, '_blank', 'noopener,noreferrer') : showToast(phoneText(lang, missing))
  return (
    <>
      <button
        type="button"
        data-testid={`${id}-wa`}
        disabled={disabled}
        onClick={() => open(whatsAppInvitation(to, text), 'no_phone')}
        className={secondaryBtnCls}
      >
        <MessageCircle aria-hidden className="size-4" />
        {phoneText(lang, 'whatsapp')}
      </button>
      <button
        type="button"
        data-testid={`${id}-mail`}
        disabled={disabled}
        onClick={() => open(mailInvitation(to, text, lang), 'no_email')}
        className={secondaryBtnCls}
      >
        <Mail aria-hidden className="size-4" />
        {phoneText(lang, 'mail')}
      </button>
    </>
  )
}
