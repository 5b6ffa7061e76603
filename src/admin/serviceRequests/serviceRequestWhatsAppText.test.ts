import { expect, test } from 'vitest'
import { SERVICE_REQUEST_DEFAULTS } from './serviceRequest'
import { serviceRequestWhatsAppText } from './serviceRequestWhatsAppText'

test('a chat message holds what was answered, in order, in the language of the page', () => {
  const request = { ...SERVICE_REQUEST_DEFAULTS, kind: 'other' as const, title: ' Tickets ', goal: 'Less paper' }
  expect(serviceRequestWhatsAppText(request, 'en', '').split('\n')).toEqual([
    'Expansion / new service request',
    'Company: -',
    'Type: Other',
    'Title:  Tickets ',
    'What goal do you want to achieve? Less paper',
  ])
  const full = { ...request, sector: 'عيادة', audience: ' ', needed_by: '2026-11-01', contact_value: '0551234567' }
  expect(serviceRequestWhatsAppText(full, 'ar', 'روابي').split('\n')).toEqual([
    'طلب توسعة / خدمة جديدة',
    'المنشأة: روابي',
    'النوع: أخرى',
    'العنوان:  Tickets ',
    'ما مجال نشاطك؟ عيادة',
    'ما الهدف الذي تريد تحقيقه؟ Less paper',
    'من سيستخدمها وكم عددهم؟  ',
    'مطلوب قبل: 2026-11-01',
  ])
})
