import type { Lease, LeaseInstalment, RentalProperty, RentalUnit } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { ON_THE_SPOT } from '../../foundation/tax/paymentMethods'
import type { Bilingual } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import type { InstalmentState } from './jsonColumns'

export const realEstateText = moduleTexts({
  hint_flow: [
    'ابدأ: 1) أضف العقارات 2) أضف وحداتها والإيجار المعلن 3) سجّل المستأجرين 4) أنشئ عقدًا فيتولد جدول الأقساط 5) حصّل الأقساط من تبويب التحصيل.',
    'Start: 1) add properties 2) add their units and listed rent 3) register renters 4) create a lease and the rent schedule is generated 5) collect instalments from Collection.',
  ],
  note: [
    'ملاحظة: القسط ليس فاتورة إلكترونية (زاتكا)، ولا تُسجّل قيود محاسبية تلقائيًا في هذه المرحلة. وثّق العقود النظامية في منصة إيجار، وأصدر الفاتورة الضريبية للإيجار التجاري من المبيعات.',
    'Note: an instalment is not a ZATCA e-invoice and no accounting entries are posted automatically in this phase. Register statutory leases on the Ejar platform and issue the tax invoice for commercial rent from Sales.',
  ],
  k_units: ['الوحدات', 'Units'],
  k_occupied: ['المؤجرة', 'Leased'],
  k_vacant: ['الشاغرة', 'Vacant'],
  k_occupancy: ['نسبة الإشغال', 'Occupancy'],
  k_monthly: ['الإيجار الشهري المتعاقد عليه', 'Contracted monthly rent'],
  k_due: ['مستحق هذا الشهر', 'Due this month'],
  k_overdue: ['متأخر', 'Overdue'],
  k_collected: ['محصّل هذا الشهر', 'Collected this month'],
  expiring: ['عقود تنتهي خلال 60 يومًا', 'Leases ending within 60 days'],
  overdue_list: ['أقساط متأخرة', 'Overdue instalments'],
  all: ['عرض الكل', 'View all'],
  none: ['لا توجد بيانات بعد.', 'No data yet.'],
  leases: ['العقود', 'Leases'],
  new_lease: ['عقد جديد', 'New lease'],
  unit: ['الوحدة', 'Unit'],
  renter: ['المستأجر', 'Renter'],
  start: ['تاريخ البداية', 'Start date'],
  months: ['المدة (أشهر)', 'Term (months)'],
  end: ['تاريخ النهاية', 'End date'],
  monthly_rent: ['الإيجار الشهري', 'Monthly rent'],
  frequency: ['دورية السداد', 'Payment frequency'],
  deposit: ['التأمين', 'Deposit'],
  vat_applies: ['خاضع لضريبة القيمة المضافة 15% (تجاري)', 'Subject to VAT 15% (commercial)'],
  schedule_preview: ['جدول الأقساط', 'Instalment schedule'],
  instalments: ['{n:قسط واحد|قسطان|# أقساط|# قسطًا|# قسط}', '{n:# instalment|# instalments}'],
  contract_total: ['إجمالي العقد', 'Contract total'],
  due_date: ['تاريخ الاستحقاق', 'Due date'],
  end_lease: ['إنهاء العقد', 'End lease'],
  cancel_lease: ['إلغاء العقد', 'Cancel lease'],
  confirm_end: ['إنهاء هذا العقد؟ لا يمكن التراجع.', 'End this lease? This cannot be undone.'],
  stays_open: [
    'يبقى على المستأجر {n:قسط واحد|قسطان|# أقساط|# قسطًا|# قسط} بمجموع {amount}.',
    '{n:# instalment stays|# instalments stay} open: {amount}.',
  ],
  confirm_cancel: ['إلغاء هذا العقد؟ لا يمكن التراجع.', 'Cancel this lease? This cannot be undone.'],
  collection: ['التحصيل', 'Collection'],
  filter: ['عرض', 'Show'],
  search: ['ابحث عن مستأجر أو وحدة', 'Search renter or unit'],
  amount: ['المبلغ', 'Amount'],
  total: ['الإجمالي', 'Total'],
  paid: ['المدفوع', 'Paid'],
  left: ['المتبقي', 'Remaining'],
  collect: ['تحصيل', 'Collect'],
  pay_amount: ['المبلغ المحصّل', 'Amount collected'],
  method: ['طريقة الدفع', 'Payment method'],
  bad_months: ['المدة من 1 إلى 120 شهرًا', 'Term must be 1 to 120 months'],
  bad_rent: ['أدخل الإيجار الشهري', 'Enter the monthly rent'],
  bad_deposit: ['تأمين غير صالح', 'Invalid deposit'],
  lease_uneven: ['المدة لا تقبل القسمة على دورية السداد', 'The term must divide evenly by the payment frequency'],
  unit_leased: [
    'الوحدة مؤجرة بالفعل في هذه الفترة (تتداخل مع عقد سارٍ)',
    'The unit is already leased in this period (overlaps an active lease)',
  ],
  unit_gone: ['لم تعد الوحدة متاحة للتأجير', 'This unit is no longer to let'],
  renter_gone: ['لم يعد المستأجر في السجل', 'This renter is no longer in the register'],
  lease_moved: ['هذا الإجراء غير مسموح', 'This action is not allowed'],
  lease_collected: ['حُصّل إيجار من هذا العقد، فلا يُحذف', 'Rent was collected for this lease, so it stays on record'],
  rent_gone: ['حُذف عقد هذا القسط', 'The lease of this instalment was deleted'],
  rent_settled: ['القسط مسدد بالكامل', 'The instalment is fully paid'],
  no_rent_amount: ['أدخل مبلغًا صحيحًا', 'Enter a valid amount'],
  rent_above_owed: [
    'المبلغ أكبر من المتبقي، وهو {value} ريال',
    'Amount is more than the remaining balance of {value} SAR',
  ],
  unit_no_taken: ['رقم الوحدة مكرر في هذا العقار', 'Duplicate unit number in this property'],
  property_has_units: ['للعقار وحدات، فلا يُحذف', 'This property has units and stays in the list'],
  unit_has_leases: [
    'للوحدة عقود، فلا تُحذف. يمكنك إيقافها',
    'This unit has leases and stays in the list. You can make it inactive',
  ],
  renter_has_leases: ['للمستأجر عقود، فلا يُحذف', 'This renter has leases and stays in the register'],
})
addRefusals(
  realEstateText,
  ...(['lease_uneven', 'unit_leased', 'unit_gone', 'renter_gone', 'lease_moved', 'lease_collected'] as const),
  ...(['rent_gone', 'rent_settled', 'no_rent_amount', 'rent_above_owed'] as const),
  ...(['unit_no_taken', 'property_has_units', 'unit_has_leases', 'renter_has_leases'] as const),
)

export const PROPERTY_KINDS: Record<RentalProperty['kind'], Bilingual> = {
  residential: { ar: 'سكني', en: 'Residential' },
  commercial: { ar: 'تجاري', en: 'Commercial' },
  mixed: { ar: 'مختلط', en: 'Mixed' },
}

export const UNIT_KINDS: Record<RentalUnit['kind'], Bilingual> = {
  apartment: { ar: 'شقة', en: 'Apartment' },
  villa: { ar: 'فيلا', en: 'Villa' },
  shop: { ar: 'محل', en: 'Shop' },
  office: { ar: 'مكتب', en: 'Office' },
  warehouse: { ar: 'مستودع', en: 'Warehouse' },
  land: { ar: 'أرض', en: 'Land' },
}

export const LEASE_STATUSES: StatusTable<Lease['status']> = {
  active: { ar: 'ساري', en: 'Active', tone: 'good', next: ['ended', 'cancelled'] },
  ended: { ar: 'منتهٍ', en: 'Ended', tone: 'off', next: [] },
  cancelled: { ...CANCELLED, next: [] },
}

export const FREQUENCY_NAMES: Record<Lease['frequency'], Bilingual> = {
  monthly: { ar: 'شهري', en: 'Monthly' },
  quarterly: { ar: 'ربع سنوي', en: 'Quarterly' },
  semiannual: { ar: 'نصف سنوي', en: 'Semi-annual' },
  annual: { ar: 'سنوي', en: 'Annual' },
}

export const INSTALMENT_STATES: StatusTable<InstalmentState> = {
  upcoming: { ar: 'قادم', en: 'Upcoming', tone: 'info' },
  overdue: { ar: 'متأخر', en: 'Overdue', tone: 'risk' },
  partial: { ar: 'مدفوع جزئيًا', en: 'Part-paid', tone: 'warn' },
  partial_overdue: { ar: 'جزئي ومتأخر', en: 'Part-paid, overdue', tone: 'risk' },
  paid: { ar: 'مدفوع', en: 'Paid', tone: 'good' },
}

export const RENT_PAYMENT_METHODS: Record<NonNullable<LeaseInstalment['payment_method']>, Bilingual> = {
  ...ON_THE_SPOT,
  cheque: { ar: 'شيك', en: 'Cheque' },
}

/** Which instalments are listed; the first unless somebody chooses another. */
export const LEASE_INSTALMENT_FILTERS = {
  all_open: { ar: 'كل المستحق', en: 'All open' },
  overdue: { ar: 'المتأخر', en: 'Overdue' },
  month: { ar: 'هذا الشهر', en: 'This month' },
  paid: { ar: 'المدفوع', en: 'Paid' },
  every: { ar: 'الكل', en: 'All' },
} satisfies Record<string, Bilingual>

export type InstalmentFilter = keyof typeof LEASE_INSTALMENT_FILTERS
