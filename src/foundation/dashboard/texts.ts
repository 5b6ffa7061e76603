import { moduleTexts } from '../text/moduleTexts'

/** What all dashboards say alike. */
export const dashboardText = moduleTexts({
  insights: ['التحليلات الذكية', 'Smart insights'],
  insights_badge: ['تحليل آلي لبياناتك', 'Automatic analysis of your data'],
  payments: ['طريقة الدفع', 'Payment method'],

  no_activity: ['لا توجد حركات مالية في الفترة المعروضة', 'No financial activity in the period shown'],
  net_apart: [
    'يُرسم منفصلاً كي لا تُشوّه الخسارة محور الفئات الموجبة',
    'Plotted separately so a loss never distorts the positive category axis',
  ],
  month: ['الشهر', 'Month'],
  comparing: ['المقارنة', 'Comparing'],
  partial_month: [
    'هذا شهر جارٍ لم يكتمل؛ مقارنته بشهر كامل قد تُظهر انخفاضاً مؤقتاً. للحصول على تشخيص أدق اختر شهراً مكتملاً.',
    'This month is still in progress; comparing it with a full month can show a temporary drop. Pick a completed month for a sharper diagnosis.',
  ],
  item: ['البند', 'Item'],
  impact: ['الأثر على الصافي', 'Impact on net'],
})
