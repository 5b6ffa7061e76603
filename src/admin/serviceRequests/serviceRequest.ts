import type { ServiceRequest } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'

/** What a request tells beside its title: each as it was typed, empty where nothing was. */
export interface ServiceRequestAnswers {
  sector: string
  goal: string
  audience: string
  how: string
  serves: string
  example: string
  needed_by: string
  contact_value: string
}

/** A request as its form holds it. */
export type ServiceRequestDraft = Pick<ServiceRequest, 'kind' | 'title' | 'priority' | 'contact_pref'> &
  ServiceRequestAnswers

export const SERVICE_REQUEST_KINDS: Record<ServiceRequest['kind'], Required<Bilingual>> = {
  new_service: { ar: 'خدمة جديدة داخل إدارة قائمة', en: 'New service inside an existing department' },
  change: { ar: 'تعديل على خدمة موجودة', en: 'Change to an existing service' },
  new_department: { ar: 'إدارة أو وحدة جديدة كلياً', en: 'A completely new department / module' },
  integration: { ar: 'ربط مع نظام أو جهة خارجية', en: 'Integration with an external system' },
  other: { ar: 'أخرى', en: 'Other' },
}

export const SERVICE_REQUEST_STATUSES: StatusTable<ServiceRequest['status']> = {
  new: { ar: 'تم الاستلام', en: 'Received', tone: 'info' },
  reviewing: { ar: 'قيد الدراسة', en: 'Under review', tone: 'warn' },
  quoted: { ar: 'تم إرسال العرض', en: 'Quote sent', tone: 'info' },
  accepted: { ar: 'قيد التنفيذ', en: 'In progress', tone: 'info' },
  done: { ar: 'تم التنفيذ', en: 'Done', tone: 'good' },
  declined: { ar: 'غير مناسب حالياً', en: 'Not possible now', tone: 'none' },
}

export const SERVICE_REQUEST_PRIORITIES: Record<ServiceRequest['priority'], Required<Bilingual>> = {
  low: { ar: 'عادية', en: 'Low' },
  normal: { ar: 'متوسطة', en: 'Normal' },
  high: { ar: 'عاجلة', en: 'High' },
}

export const SERVICE_REQUEST_CONTACT_PREFS: Record<ServiceRequest['contact_pref'], Required<Bilingual>> = {
  whatsapp: { ar: 'واتساب', en: 'WhatsApp' },
  email: { ar: 'بريد إلكتروني', en: 'Email' },
  phone: { ar: 'اتصال هاتفي', en: 'Phone call' },
}

export const SERVICE_REQUEST_DEFAULTS: ServiceRequestDraft = {
  kind: 'new_service',
  title: '',
  priority: 'normal',
  contact_pref: 'whatsapp',
  sector: '',
  goal: '',
  audience: '',
  how: '',
  serves: '',
  example: '',
  needed_by: '',
  contact_value: '',
}

interface Question {
  key: Exclude<keyof ServiceRequestAnswers, 'needed_by' | 'contact_value'>
  label: Required<Bilingual>
  hint?: Required<Bilingual>
  /** Asks for more than a line. */
  long?: true
}

/** In the order in which they are asked. */
export const SERVICE_REQUEST_QUESTIONS: Question[] = [
  {
    key: 'sector',
    label: { ar: 'ما مجال نشاطك؟', en: 'What is your line of business?' },
    hint: {
      ar: 'مثال: مقاولات، عيادة أسنان، تجزئة، خدمات صيانة',
      en: 'e.g. contracting, dental clinic, retail, maintenance services',
    },
  },
  {
    key: 'goal',
    label: { ar: 'ما الهدف الذي تريد تحقيقه؟', en: 'What goal do you want to achieve?' },
    hint: {
      ar: 'المشكلة التي تواجهها اليوم أو ما تريد تسهيله',
      en: 'The problem you have today or what you want to make easier',
    },
    long: true,
  },
  {
    key: 'how',
    label: { ar: 'كيف تريدها أن تعمل؟', en: 'How should it work?' },
    hint: {
      ar: 'صف الخطوات كما تتخيلها: من يُدخل ماذا، وما الذي يخرج',
      en: 'Describe the steps as you picture them: who enters what, and what comes out',
    },
    long: true,
  },
  {
    key: 'serves',
    label: {
      ar: 'ماذا تخدم (تقارير، موافقات، فواتير…)؟',
      en: 'What does it serve (reports, approvals, invoices…)?',
    },
  },
  {
    key: 'audience',
    label: { ar: 'من سيستخدمها وكم عددهم؟', en: 'Who will use it and how many people?' },
  },
  {
    key: 'example',
    label: {
      ar: 'هل لديك مثال أو نظام/ملف تستخدمه الآن؟',
      en: 'Do you have an example or a system/file you use now?',
    },
    hint: {
      ar: 'اذكر اسم النظام أو صف ملف Excel الذي تستخدمه',
      en: 'Name the system or describe the Excel file you use',
    },
  },
]
