import { useLanguage } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the reports of the online stores say, on the screen and on paper. */
export const ECOM_REPORT_TEXTS = moduleTexts({
  tab: ['التقارير', 'Reports'],
  title: ['تقارير التجارة الإلكترونية', 'E-commerce reports'],
  not_enabled: [
    'تقارير التجارة الإلكترونية غير مفعّلة بعد. شغّل ملف SQL رقم 53 ثم أعد تحميل الصفحة.',
    'E-commerce reports are not enabled yet. Run SQL file 53 and reload the page.',
  ],
  none: ['لا توجد بيانات بعد.', 'No data yet.'],

  total: ['المبيعات المفوترة', 'Invoiced sales'],
  invoiced: ['الطلبات المفوترة', 'Invoiced orders'],
  avg_order: ['متوسط الطلب', 'Average order'],
  units: ['الوحدات المباعة', 'Units sold'],
  vat: ['الضريبة', 'VAT'],
  refund_rate: ['نسبة المرتجعات', 'Refund rate'],
  rejected: ['الطلبات المرفوضة', 'Rejected orders'],
  cancelled: ['الطلبات الملغاة', 'Cancelled orders'],

  daily: ['المبيعات اليومية', 'Daily sales'],
  products: ['أكثر المنتجات مبيعا', 'Top products'],
  by_store: ['حسب المتجر', 'By store'],
  by_method: ['حسب طريقة الدفع', 'By payment method'],
  refunds: ['المرتجعات', 'Refunds'],
  customers: ['أكبر العملاء', 'Top customers'],
  day: ['اليوم', 'Day'],
  orders: ['طلبات', 'orders'],
  orders_count: ['{n:طلب واحد|طلبان|# طلبات|# طلبًا|# طلب}', '{n:# order|# orders}'],
  net: ['قبل الضريبة', 'Before VAT'],
  sum: ['الإجمالي', 'Total'],
  sku: ['الرمز', 'SKU'],
  name: ['الاسم', 'Name'],
  qty: ['الكمية', 'Qty'],
  store: ['المتاجر والمفاتيح', 'Stores & keys'],
  one_store: ['المتجر', 'Store'],
  method: ['طريقة الدفع', 'Payment method'],
  fees: ['رسوم البوابة', 'Gateway fee'],
  order: ['الطلب', 'Order'],
  amount: ['المبلغ', 'Amount'],
  reason: ['سبب الاسترجاع', 'Reason for refund'],
  customer: ['العميل', 'Customer'],

  position: ['موقف الضريبة', 'VAT position'],
  output: ['ضريبة المبيعات', 'VAT on sales'],
  credit_notes: ['ضريبة الإشعارات الدائنة', 'VAT on credit notes'],
  fees_input: ['ضريبة رسوم البوابات', 'VAT on gateway fees'],
  net_payable: ['الصافي المستحق', 'Net payable'],
  pipeline: ['مسار الطلبات', 'Order pipeline'],
  ageing: ['أعمار المبالغ غير المسوّاة', 'Unsettled money by age'],
  gateway: ['لدى بوابات الدفع (أيام منذ الدفع)', 'With payment gateways (days since payment)'],
  cod: ['لدى شركات الشحن (أيام منذ التسليم)', 'With carriers (days since delivery)'],
  days: ['الأيام', 'Days'],
})

export function useReportText() {
  const { lang } = useLanguage()
  return (key: Parameters<typeof ECOM_REPORT_TEXTS>[1]) => ECOM_REPORT_TEXTS(lang, key)
}
