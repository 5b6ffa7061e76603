/*
 * Holds the wording for the settings of request types, Arabic first and English second. Some keys
 * are not free to choose, because the screens look them up by a value: 'none', 'hr', 'inventory'
 * and the other modules are read with the `target_module` of a type, so a new target module needs
 * a text of the same name. The limits in `flow_invalid` and `sla_invalid` are plain words: when
 * `MAX_REQUEST_STAGES` or the validation changes, these sentences have to be changed by hand.
 */
import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the settings of request types and their approval flows say. */
export const requestTypesText = moduleTexts({
  hint: [
    'عرّف لكل نوع طلب مسار الاعتماد (سلسلة مراحل). التعديل يسري على الطلبات الجديدة فقط؛ الطلبات الجارية تحتفظ بمسارها.',
    'Define the approval flow (chain of stages) per request type. Changes apply to new requests only; requests in progress keep their flow.',
  ],
  type_new: ['نوع جديد', 'New type'],
  type_edit: ['تعديل النوع', 'Edit type'],
  code: ['الرمز', 'Code'],
  type_code: ['الرمز (إنجليزي صغير)', 'Code (lowercase latin)'],
  type_code_form: ['من 2 إلى 40 حرفاً: a-z أو 0-9 أو _', '2 to 40 characters: a-z, 0-9 or _'],
  request_type_code_taken: [
    'هذا الرمز لنوع آخر من الطلبات — اختر رمزاً آخر',
    'Another request type has this code — choose another',
  ],
  type_name_ar: ['الاسم بالعربية', 'Arabic name'],
  type_name_en: ['الاسم بالإنجليزية', 'English name'],
  module_target: ['الوحدة المعنية بعد الاعتماد', 'Module notified after approval'],
  add_stage: ['إضافة مرحلة', 'Add stage'],
  remove_stage: ['إزالة المرحلة', 'Remove stage'],
  flow: ['مسار الاعتماد', 'Approval flow'],
  stage_key: ['رمز المرحلة', 'Stage key'],
  stage_dept: ['الجهة المعتمِدة', 'Approving party'],
  stage_label: ['اسم المرحلة', 'Stage name'],
  sla_hours: ['مهلة (ساعة)', 'SLA (h)'],
  sla_hint: [
    'المهلة المستهدفة لهذه المرحلة؛ عند تجاوزها يُصعَّد الطلب إلى المالك ويظهر متأخرًا',
    'Target time for this stage; when exceeded the request is escalated to the owner and flagged overdue',
  ],
  type_active: ['مفعّل', 'Active'],
  off: ['موقوف', 'off'],
  save_flow: ['حفظ المسار', 'Save flow'],
  flow_invalid: [
    'المسار غير صالح: يلزم 1–8 مراحل بجهات معروفة وبلا تكرار',
    'Invalid flow: 1–8 stages, known parties, no duplicates',
  ],
  sla_invalid: ['مهلة المرحلة من 1 إلى 720 ساعة كاملة', 'The SLA of a stage is 1 to 720 whole hours'],
  suggest_title: ['أنواع طلبات مقترحة', 'Suggested request types'],
  suggest_hint: [
    'أنواع شائعة غير مضافة بعد. تُضاف بمسار اعتماد افتراضي يمكنك تعديله لاحقًا.',
    'Common types not added yet. They are added with a default approval flow you can edit later.',
  ],
  suggest_all: ['إضافة الكل', 'Add all'],
  suggest_done: ['كل الأنواع المقترحة مضافة', 'All suggested types are added'],
  none: ['لا يلزم تنفيذ', 'None'],
  hr: ['الموارد البشرية', 'Human resources'],
  inventory: ['المخزون', 'Inventory'],
  finance: ['المالية', 'Finance'],
  procurement: ['المشتريات', 'Procurement'],
  sales: ['المبيعات', 'Sales'],
})

// Runs once, when this module is first imported, and hands over the key of the text about a code
// that is already taken. The key is passed as a string, so renaming the text above means renaming
// it here too.
addRefusals(requestTypesText, 'request_type_code_taken')
