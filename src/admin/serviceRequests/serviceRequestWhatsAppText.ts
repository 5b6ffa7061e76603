import type { Lang } from '../../foundation/text/language'
import { SERVICE_REQUEST_KINDS, SERVICE_REQUEST_QUESTIONS, type ServiceRequestDraft } from './serviceRequest'

/** A request in words, for those who send it or remind of it in a chat. */
export function serviceRequestWhatsAppText(
  request: Omit<ServiceRequestDraft, 'priority' | 'contact_pref' | 'contact_value'>,
  lang: Lang,
  company: string,
): string {
  const [heading, companyLabel, kindLabel, titleLabel, dateLabel] =
    lang === 'en'
      ? ['Expansion / new service request', 'Company', 'Type', 'Title', 'Needed by']
      : ['طلب توسعة / خدمة جديدة', 'المنشأة', 'النوع', 'العنوان', 'مطلوب قبل']
  const lines = [
    heading,
    `${companyLabel}: ${company || '-'}`,
    `${kindLabel}: ${SERVICE_REQUEST_KINDS[request.kind]?.[lang] ?? request.kind}`,
    `${titleLabel}: ${request.title}`,
  ]
  for (const { key, label } of SERVICE_REQUEST_QUESTIONS) {
    if (request[key]) lines.push(`${label[lang]} ${request[key]}`)
  }
  if (request.needed_by) lines.push(`${dateLabel}: ${request.needed_by}`)
  return lines.join('\n')
}
