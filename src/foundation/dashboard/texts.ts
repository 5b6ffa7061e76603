import { moduleTexts } from '../text/moduleTexts'

/** What all dashboards say alike. */
export const dashboardText = moduleTexts({
  none: ['لا توجد بيانات', 'No data'],
  insights: ['التحليلات الذكية', 'Smart insights'],
  insights_badge: ['تحليل آلي لبياناتك', 'Automatic analysis of your data'],
  day_0: ['أحد', 'Sun'],
  day_1: ['اثنين', 'Mon'],
  day_2: ['ثلاثاء', 'Tue'],
  day_3: ['أربعاء', 'Wed'],
  day_4: ['خميس', 'Thu'],
  day_5: ['جمعة', 'Fri'],
  day_6: ['سبت', 'Sat'],
  payments: ['طريقة الدفع', 'Payment method'],
  pay_cash: ['نقدي', 'Cash'],
  pay_credit: ['آجل', 'Credit'],
  pay_card: ['بطاقة', 'Card'],
  pay_transfer: ['تحويل', 'Transfer'],
})
