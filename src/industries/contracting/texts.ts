import type { ProgressCertificate } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Lang } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import type { CertificateFault } from './certificates'

export const contractingText = moduleTexts({
  no_projects: [
    'لا توجد مشاريع بعد. أنشئ مشروعًا في قسم المشاريع أولًا ثم عُد إلى هنا.',
    'No projects yet. Create a project in Projects first, then come back.',
  ],
  project: ['المشروع', 'Project'],
  projects: ['المشاريع', 'Projects'],
  hint_flow: [
    'ابدأ: 1) أنشئ المشروع في قسم المشاريع 2) أضف بنود جدول الكميات وأسعارها 3) أصدر مستخلصًا بالكميات المنفذة واعتمده وسجّل سداده.',
    'Start: 1) create the project in Projects 2) add the bill of quantities items and prices 3) issue a certificate for the executed quantities, approve it and record payment.',
  ],
  k_contract: ['قيمة العقد (جدول الكميات)', 'Contract value (BOQ)'],
  k_certified: ['الأعمال المعتمدة', 'Certified work'],
  k_pct: ['نسبة الإنجاز', 'Progress'],
  k_retention: ['المحتجز', 'Retention held'],
  k_receivable: ['المستحق', 'Receivable'],
  k_collected: ['المحصّل', 'Collected'],
  certificates: ['المستخلصات', 'Certificates'],
  none: ['لا توجد بيانات بعد.', 'No data yet.'],
  boq_first: [
    'تُصدر المستخلصات من جدول الكميات، فأدخل بنوده أولاً.',
    'Certificates claim from the bill of quantities, so enter its items first.',
  ],
  recovered: ['استُرد حتى الآن: {amount}', 'Recovered so far: {amount}'],
  other_value: [
    'قيمة العقد في المشروع {amount}، ومنها يُحسب هامشه.',
    'The project itself has a contract value of {amount}, from which its margin is worked out.',
  ],
  in_use: ['مستخدم في مستخلص معتمد', 'Used by an approved certificate'],
  item_certified: [
    'البند مستخدم في مستخلص معتمد، فلا يُعدّل ولا يُحذف',
    'This item is used by an approved certificate and stays as it is',
  ],
  code: ['الرمز', 'Code'],
  description: ['الوصف', 'Description'],
  unit: ['الوحدة', 'Unit'],
  qty: ['الكمية', 'Quantity'],
  unit_price: ['سعر الوحدة', 'Unit price'],
  amount: ['المبلغ', 'Amount'],
  edit: ['تعديل', 'Edit'],
  view: ['عرض', 'View'],
  new_cert: ['مستخلص جديد', 'New certificate'],
  cert_no: ['رقم المستخلص', 'Certificate no.'],
  date: ['التاريخ', 'Date'],
  retention_pct: ['نسبة المحتجز %', 'Retention %'],
  advance: ['استرداد الدفعة المقدمة', 'Advance recovery'],
  prev: ['السابق', 'Previous'],
  left: ['المتبقي', 'Left'],
  this_qty: ['هذه الفترة', 'This period'],
  cum_pct: ['التراكمي %', 'Cumulative %'],
  gross: ['قيمة الأعمال', 'Work value'],
  vat: ['ضريبة القيمة المضافة 15%', 'VAT 15%'],
  retention: ['المحتجز', 'Retention'],
  net: ['صافي المستحق', 'Net payable'],
  notes: ['ملاحظات', 'Notes'],
  approve: ['اعتماد', 'Approve'],
  pay: ['تسجيل السداد', 'Record payment'],
  cancel_cert: ['إلغاء المستخلص', 'Cancel certificate'],
  confirm_approve: [
    'اعتماد المستخلص؟ لا يمكن تعديله بعد ذلك.',
    'Approve the certificate? It cannot be edited afterwards.',
  ],
  confirm_old_prices: [
    'تغيّرت أسعار جدول الكميات بعد حفظ هذا المستخلص. اضغط «تعديل» ليأخذ الأسعار الجديدة. إن اعتمدته الآن بقيت أسعاره القديمة، ولا يمكن تعديله بعد ذلك.',
    'Prices in the BOQ have changed since this certificate was saved. Press “Edit” to take the new ones. If you approve it now, it keeps its old prices and cannot be edited afterwards.',
  ],
  confirm_pay: ['تسجيل سداد هذا المستخلص بالكامل؟', 'Record this certificate as fully paid?'],
  note: [
    'ملاحظة: المستخلص ليس فاتورة إلكترونية (زاتكا) ولا يسجّل قيودًا محاسبية تلقائيًا في هذه المرحلة. صافي المستحق = قيمة الأعمال + الضريبة − المحتجز − استرداد الدفعة المقدمة.',
    'Note: a certificate is not a ZATCA e-invoice and posts no accounting entries automatically in this phase. Net payable = work value + VAT − retention − advance recovery.',
  ],
  bad_qty: ['الكمية يجب أن تكون أكبر من صفر', 'Quantity must be above zero'],
  bad_price: ['سعر غير صالح', 'Invalid price'],
  duplicate: ['رمز البند مكرر', 'Duplicate item code'],
  empty: ['أدخل كمية منفذة لبند واحد على الأقل', 'Enter an executed quantity for at least one item'],
  bad_retention: ['نسبة المحتجز يجب أن تكون بين 0 و100', 'Retention must be between 0 and 100'],
  bad_advance: ['استرداد الدفعة المقدمة غير صالح', 'Invalid advance recovery'],
  unknown_item: ['البند غير موجود في جدول الكميات', 'Item not found in the BOQ'],
  bad_line: ['كمية غير صالحة', 'Invalid quantity'],
  exceeds_boq: ['الكمية تتجاوز المتبقي من جدول الكميات', 'Quantity exceeds what is left of the BOQ'],
  net_negative: [
    'صافي المستخلص سالب — راجع الاسترداد / المحتجز',
    'Certificate net is negative — check recovery / retention',
  ],
  // What only the server can know: a colleague was quicker.
  certificate_empty: ['أدخل كمية منفذة لبند واحد على الأقل', 'Enter an executed quantity for at least one item'],
  certificate_unknown_item: ['حُذف أحد البنود من جدول الكميات', 'One of the items is no longer in the BOQ'],
  certificate_over_contract: [
    'اعتُمد مستخلص آخر، والكمية تتجاوز المتبقي من جدول الكميات',
    'Another certificate was approved meanwhile, and the quantity exceeds what is left of the BOQ',
  ],
  certificate_below_zero: [
    'صافي المستخلص سالب — راجع الاسترداد / المحتجز',
    'Certificate net is negative — check recovery / retention',
  ],
  certificate_moved: ['تغيّرت حالة المستخلص', 'The status of this certificate has changed'],
})
addRefusals(
  contractingText,
  ...(['item_certified', 'certificate_empty', 'certificate_unknown_item', 'certificate_over_contract'] as const),
  ...(['certificate_below_zero', 'certificate_moved'] as const),
)

/** What is wrong with a certificate, and with which item. */
export const certificateFaultText = (lang: Lang, { error, code }: CertificateFault): string =>
  contractingText(lang, error) + (code ? ` (${code})` : '')

export const CERTIFICATE_STATUSES: StatusTable<ProgressCertificate['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none', next: ['approved', 'cancelled'] },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'info', next: ['paid'] },
  paid: { ar: 'مسدّد', en: 'Paid', tone: 'good', next: [] },
  cancelled: { ...CANCELLED, next: [] },
}
