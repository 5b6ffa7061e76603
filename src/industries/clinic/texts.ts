import type { Appointment } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const clinicText = moduleTexts({
  hint_flow: [
    'ابدأ: 1) أضف الأطباء 2) أضف الخدمات وأسعارها 3) سجّل المرضى 4) احجز موعدًا وسجّل الحضور وأنهِ الزيارة بالدفع.',
    'Start: 1) add doctors 2) add services and prices 3) register patients 4) book an appointment, mark arrival and finish the visit with payment.',
  ],
  privacy: [
    'لا تُحفظ هنا أي بيانات طبية (تشخيص / وصفات / نتائج) — بيانات إدارية فقط: الاسم والجوال ورقم الملف والموعد والسعر.',
    'No medical data (diagnoses / prescriptions / results) is stored here — administrative data only: name, mobile, file number, appointment and price.',
  ],
  note: [
    'ملاحظة: فاتورة الزيارة مبسطة وليست فاتورة إلكترونية (زاتكا)، ولا تُسجّل قيود محاسبية تلقائيًا في هذه المرحلة. للفاتورة الضريبية استخدم المبيعات / نقطة البيع.',
    'Note: the visit bill is simple, not a ZATCA e-invoice, and no accounting entries are posted automatically in this phase. For a tax invoice use Sales / POS.',
  ],
  k_today: ['مواعيد اليوم', 'Today’s appointments'],
  k_booked: ['محجوز', 'Booked'],
  k_arrived: ['حضر', 'Arrived'],
  k_done: ['مكتمل', 'Completed'],
  k_noshow: ['لم يحضر', 'No-show'],
  k_revenue: ['إيراد اليوم (قبل الضريبة)', 'Today’s revenue (before VAT)'],
  agenda: ['جدول اليوم', 'Today’s agenda'],
  by_doctor: ['حسب الطبيب', 'By doctor'],
  none: ['لا توجد بيانات بعد.', 'No data yet.'],
  appointments: ['المواعيد', 'Appointments'],
  new_appt: ['موعد جديد', 'New appointment'],
  patient: ['المريض', 'Patient'],
  doctor: ['الطبيب', 'Doctor'],
  service: ['الخدمة', 'Service'],
  date: ['التاريخ', 'Date'],
  time: ['الوقت', 'Time'],
  taken: ['مشغول', 'taken'],
  minutes: ['دقيقة', 'min'],
  subtotal: ['قبل الضريبة', 'Before VAT'],
  vat: ['الضريبة', 'VAT'],
  total: ['الإجمالي', 'Total'],
  arrive: ['تسجيل الحضور', 'Mark arrived'],
  complete: ['إنهاء ودفع', 'Finish & pay'],
  cancel_appt: ['إلغاء الموعد', 'Cancel appointment'],
  pay_title: ['دفع الزيارة', 'Pay the visit'],
  method: ['طريقة الدفع', 'Payment method'],
  filter_date: ['عرض يوم', 'Show day'],
  all_days: ['كل الأيام', 'All days'],
  search: ['ابحث عن مريض', 'Search patient'],
  slot_taken: ['لدى الطبيب موعد آخر يتداخل مع هذا الوقت', 'The doctor has another appointment overlapping this time'],
  appointment_moved: ['حالة الموعد لا تسمح بهذا الإجراء', 'The appointment status does not allow this'],
  no_payment_method: ['اختر طريقة الدفع', 'Choose a payment method'],
  patient_gone: ['لم يعد المريض في السجل', 'This patient is no longer in the register'],
  doctor_gone: ['لم يعد الطبيب متاحًا', 'This doctor is no longer available'],
  service_gone: ['لم تعد الخدمة متاحة', 'This service is no longer available'],
  file_no_taken: ['رقم الملف مكرر', 'Duplicate file number'],
  patient_has_appointments: ['للمريض مواعيد، فلا يُحذف', 'This patient has appointments and stays in the register'],
  doctor_has_appointments: [
    'للطبيب مواعيد، فلا يُحذف. يمكنك إيقافه',
    'This doctor has appointments and stays in the list. You can make the doctor inactive',
  ],
  service_has_appointments: [
    'حُجزت مواعيد لهذه الخدمة، فلا تُحذف. يمكنك إيقافها',
    'There are appointments for this service, so it stays in the list. You can make it inactive',
  ],
})
addRefusals(
  clinicText,
  ...(['slot_taken', 'appointment_moved', 'no_payment_method', 'patient_gone', 'doctor_gone', 'service_gone'] as const),
  ...(['file_no_taken', 'patient_has_appointments', 'doctor_has_appointments', 'service_has_appointments'] as const),
)

export const APPOINTMENT_MOVES: StatusTable<Appointment['status']> = {
  booked: { ar: 'محجوز', en: 'Booked', tone: 'info', next: ['arrived', 'cancelled', 'no_show'] },
  arrived: { ar: 'حضر', en: 'Arrived', tone: 'warn', next: ['completed', 'cancelled'] },
  completed: { ar: 'مكتمل', en: 'Completed', tone: 'good', next: [] },
  cancelled: { ...CANCELLED, next: [] },
  no_show: { ar: 'لم يحضر', en: 'No-show', tone: 'none', next: [] },
}
