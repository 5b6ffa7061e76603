import type { Lang } from '../foundation/text/language'
import { moduleTexts } from '../foundation/text/moduleTexts'
import type { RequestDepartment, RequestStage } from './workflow'

/** The workflow's own texts: Arabic, English. */
export const requestsText = moduleTexts({
  title: ['الطلبات والمعاملات', 'Requests & Transactions'],
  tab_mine: ['طلباتي', 'My requests'],
  empty: ['لا توجد طلبات', 'No requests'],
  st_draft: ['مسودة', 'Draft'],
  st_in_progress: ['قيد الاعتماد', 'In approval'],
  st_approved: ['معتمد', 'Approved'],
  st_rejected: ['مرفوض', 'Rejected'],
  st_cancelled: ['ملغى', 'Cancelled'],
  dept_hr: ['الموارد البشرية', 'Human Resources'],
  dept_warehouse: ['المستودعات', 'Warehouse'],
  dept_finance: ['المالية', 'Finance'],
  dept_owner: ['المدير العام', 'General Manager'],
  trk_stage: ['المرحلة', 'Stage'],
  trk_next: ['الإجراء التالي', 'Next'],
  trk_wait: ['بانتظار اعتماد {d}', 'Waiting for {d} approval'],
  trk_submit: ['يُرسل الطلب للاعتماد من مقدّمه', 'Requester must submit it for approval'],
  trk_final: ['تم الاعتماد النهائي', 'Fully approved'],
  trk_closed: ['أُوقف الطلب', 'Request stopped'],
  trk_reason: ['سبب الرفض', 'Rejection reason'],
  request_decided: ['لا ينتظر هذا الطلب اعتماداً نهائياً', 'This request isn’t waiting for a final approval'],
})

export const departmentLabel = (lang: Lang, department: RequestDepartment): string =>
  requestsText(lang, `dept_${department}`)

export const requestTypeLabel = (
  lang: Lang,
  type: { code: string; name_ar: string; name_en: string } | undefined,
): string => (lang === 'en' ? type?.name_en : type?.name_ar) || type?.code || ''

export const stageLabel = (stage: Pick<RequestStage, 'department' | 'label_ar' | 'label_en'>, lang: Lang): string =>
  (lang === 'en' ? stage.label_en : stage.label_ar) || departmentLabel(lang, stage.department)
