import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import type { PlanStatus } from './replenishmentPlan'

/** What the plan of supply says. */
export const planningText = moduleTexts({
  stockout: ['أصناف نفدت', 'Stocked-out items'],
  critical: ['أصناف حرجة', 'Critical items'],
  reorder: ['تحتاج إعادة طلب', 'Need reorder'],
  idle: ['مخزون راكد/زائد', 'Idle / excess stock'],
  turnover: ['دوران المخزون (سنوي)', 'Inventory turnover (yearly)'],
  ontime: ['التسليم في الموعد', 'On-time delivery'],
  overdue: ['أوامر شراء متأخرة', 'Overdue purchase orders'],
  ship: ['شحنات مفتوحة', 'Open shipments'],
  late: ['شحنات متأخرة', 'Late shipments'],
  a: ['أصناف الفئة A', 'Class A items'],
  value: ['قيمة المخزون', 'Stock value'],

  item: ['الصنف', 'Item'],
  on_hand: ['المتوفر', 'On hand'],
  incoming: ['قادم', 'Incoming'],
  avg_daily: ['متوسط/يوم', 'Avg / day'],
  cover: ['أيام التغطية', 'Days of cover'],
  reorder_point: ['نقطة إعادة الطلب', 'Reorder point'],
  suggested: ['المقترح', 'Suggested'],
  status: ['الحالة', 'Status'],
  units: ['وحدات مباعة', 'Units sold'],
  amount: ['القيمة', 'Value'],
  share: ['%', '%'],
  cls: ['الفئة', 'Class'],
  supplier: ['المورد', 'Supplier'],
  orders: ['أوامر', 'Orders'],
  on_time_pct: ['في الموعد %', 'On time %'],
  avg_delay: ['متوسط التأخر', 'Avg delay'],
  avg_lead: ['متوسط التوريد', 'Avg lead time'],
  spend: ['المشتريات', 'Spend'],
  overdue_now: ['متأخر الآن', 'Overdue now'],
  po: ['أمر الشراء', 'PO'],
  expected: ['موعد التوريد', 'Expected'],
  days_late: ['أيام التأخر', 'Days late'],
  shipment: ['الشحنة', 'Shipment'],
  party: ['الطرف', 'Party'],
  eta: ['الوصول المتوقع', 'ETA'],
  port: ['منفذ الدخول', 'Port'],

  no_data: ['لا بيانات بعد', 'No data yet'],
  replenish_hint: [
    'الطلب المقترح = ما يغطي زمن التوريد + 30 يوماً + مخزون الأمان، بعد خصم المتوفر والقادم. أساس الطلب مبيعات آخر 90 يوماً.',
    'Suggested order = enough for lead time + 30 days + safety stock, minus what is on hand and incoming. Demand is the last 90 days of sales.',
  ],
  abc_hint: [
    'A: أول 80% من قيمة الاستهلاك، B: التالي 15%، C: الباقي، X: بلا حركة.',
    'A: first 80% of consumption value, B: next 15%, C: the rest, X: no movement.',
  ],
  perf_hint: [
    'تُحسب من أوامر الشراء المستلمة: تاريخ الاستلام مقابل التاريخ المتوقع.',
    'Computed from received purchase orders: received date versus expected date.',
  ],
  sql_note: [
    'لحفظ زمن التوريد والحد الأدنى للطلب لكل صنف نفّذ ملف {f} في Supabase. التخطيط نفسه يعمل بالقيم الافتراضية.',
    'To store lead time and minimum order quantity per item, run {f} in Supabase. Planning itself works with defaults.',
  ],

  set: ['ضبط', 'Set'],
  lead_title: ['زمن التوريد', 'Lead time'],
  lead: ['زمن التوريد (يوم)', 'Lead time (days)'],
  safety: ['أمان (يوم)', 'Safety (days)'],
  moq: ['أدنى كمية', 'Min order qty'],
  params_wrong: ['الأيام من 0 إلى 365، والكمية أكبر من 0', 'days from 0 to 365, a quantity above 0'],

  create_drafts: ['إنشاء مسودات أوامر شراء', 'Create draft purchase orders'],
  drafts_note: [
    'ستُنشأ مسودات أوامر شراء (لا تُرسل ولا تُعتمد)',
    'Draft purchase orders will be created (not sent, not approved)',
  ],
  lines: ['عدد البنود: {n}', 'Lines: {n}'],
  nothing_suggested: ['لا توجد كميات مقترحة', 'No suggested quantities'],
  confirm: ['تأكيد الإنشاء', 'Confirm'],
  drafts_created: ['أُنشئت المسودات', 'Drafts created'],
  drafted_before: [
    'هذه الأصناف في مسودات أوامر شراء من قبل، فلم يُنشأ جديد.',
    'These items were on draft purchase orders already. Nothing new was created.',
  ],
  on_draft: ['في مسودة', 'On a draft'],
})

export const PLAN_STATUSES: StatusTable<PlanStatus> = {
  stockout: { ar: 'نفد', en: 'Out', tone: 'risk' },
  critical: { ar: 'حرج', en: 'Critical', tone: 'risk' },
  reorder: { ar: 'إعادة طلب', en: 'Reorder', tone: 'warn' },
  ok: { ar: 'سليم', en: 'OK', tone: 'good' },
  overstock: { ar: 'زائد', en: 'Excess', tone: 'info' },
  dead: { ar: 'راكد', en: 'Dead', tone: 'none' },
}
