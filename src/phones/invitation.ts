import { phoneDigits, whatsAppLink } from '../foundation/reference/phoneNumbers'
import { isEmailAddress } from '../foundation/text/emailAddress'
import type { Lang } from '../foundation/text/language'

/** Where employees get the app, and where it opens at once. */
const linksOf = (origin: string) => ({ download: `${origin}/app`, web: `${origin}/m/` })
export const appLink = (): string => linksOf(location.origin).download

interface Invited {
  name?: string
  /** With an activation code, the number that goes with it. */
  code?: string
  number?: string
}

/** The letter that brings the app to an employee. */
export function inviteText(lang: Lang, { name, code, number }: Invited, origin = location.origin): string {
  const ar = lang === 'ar'
  const { download, web } = linksOf(origin)
  const greeting = [ar ? 'مرحباً' : 'Hello', name].filter(Boolean).join(' ')
  const lines = [
    `${greeting}${ar ? '،' : ','}`,
    ar ? 'تطبيق نافو للموظفين: الحضور والانصراف والتنبيهات.' : 'NAVO employee app: attendance, alerts and notes.',
    '',
    ar ? 'تحميل أندرويد وخطوات التثبيت:' : 'Android download and install steps:',
    download,
    '',
    // What a page in Safari stored is gone after a week without a visit, and an app on the Home Screen starts empty.
    ar
      ? 'آيفون: افتح الرابط في Safari، وأضفه إلى الشاشة الرئيسية أولًا، ثم افتحه منها وفعّله هناك:'
      : 'iPhone: open the link in Safari, add it to the Home Screen first, open it there, then activate:',
    web,
  ]
  const withCode = [
    '',
    ar
      ? 'للتفعيل أدخل الرقم الوظيفي وكود التفعيل التالي:'
      : 'To activate, enter your employee number and this activation code:',
    `${ar ? 'الرقم الوظيفي' : 'Employee number'}: ${number}`,
    `${ar ? 'كود التفعيل' : 'Activation code'}: ${code}`,
    ar
      ? 'الكود صالح 10 دقائق ولمرة واحدة، لا تشاركه مع أحد.'
      : 'The code is valid for 10 minutes, once only. Do not share it.',
  ]
  return (code ? [...lines, ...withCode] : lines).join('\n')
}

interface Recipient {
  phone?: string | null
  login_email?: string | null
  email?: string | null
}

/** Opens a chat with the text written; without a recipient the sender chooses one. Null: he has no number to write to. */
export function whatsAppInvitation(recipient: Recipient | undefined, text: string): string | null {
  const phone = recipient?.phone ?? ''
  const { length } = phoneDigits(phone)
  return recipient && (length < 10 || length > 15) ? null : whatsAppLink(phone, text)
}

/** The same as a letter. */
export function mailInvitation(recipient: Recipient | undefined, text: string, lang: Lang): string | null {
  const address = (recipient?.login_email || recipient?.email || '').trim()
  if (recipient && !isEmailAddress(address)) return null
  const subject = lang === 'ar' ? 'تطبيق نافو للموظفين' : 'NAVO employee app'
  return `mailto:${address}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(text)}`
}
