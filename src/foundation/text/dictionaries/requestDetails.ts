/** What the fields of departmental requests are called. The phones' function writes them too, and knows no other texts. */
export const REQUEST_DETAIL_TEXTS = {
  rq_leave_kind: ['نوع الإجازة', 'Leave type'],
  rq_leave_annual: ['إجازة سنوية', 'Annual leave'],
  rq_leave_emergency: ['إجازة اضطرارية', 'Emergency leave'],
  rq_iqama_no: ['رقم الإقامة', 'Iqama number'],
  rq_iqama_expiry: ['تاريخ انتهاء الإقامة', 'Iqama expiry date'],
  rq_location: ['الموقع', 'Location'],
  rq_priority: ['الأولوية', 'Priority'],
  rq_prio_low: ['منخفضة', 'Low'],
  rq_prio_normal: ['عادية', 'Normal'],
  rq_prio_urgent: ['عاجلة', 'Urgent'],
  rq_from: ['من', 'From'],
  rq_to: ['إلى', 'To'],
  rq_trip_date: ['تاريخ الرحلة', 'Trip date'],
  rq_purpose: ['الغرض / الحمولة', 'Purpose / cargo'],
} as const
