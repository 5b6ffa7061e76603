import { useLanguage } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the finance of the online stores says. */
export const FINANCE_TEXTS = moduleTexts({
  title: ['المالية والتسويات', 'Finance & settlements'],
  screen: ['التجارة الإلكترونية: المالية', 'E-commerce: finance'],
  subtitle: [
    'الفواتير والمقبوضات وتسويات البوابات والمرتجعات، مرتبطة بالقيود.',
    'Invoices, receipts, gateway settlements and refunds, tied to the journal.',
  ],
  none: ['لا توجد بيانات بعد.', 'No data yet.'],
  all_stores: ['كل المتاجر', 'All stores'],
  from: ['من تاريخ', 'From date'],
  to: ['إلى تاريخ', 'To date'],

  sales: ['المبيعات المفوترة', 'Invoiced sales'],
  advances_open: ['دفعات مقدمة مفتوحة', 'Open advances'],
  cod_waiting: ['بانتظار شركة الشحن', 'Waiting for carrier'],
  waiting_invoice: ['طلبات لم تُفوتر بعد', 'Orders not invoiced yet'],
  vat: ['الضريبة', 'VAT'],
  refunds: ['المرتجعات', 'Refunds'],
  net_in_bank: ['صافي المستلم في البنك', 'Net received in bank'],
  gateway_fees: ['رسوم البوابات', 'Gateway fees'],

  unsettled: ['لم تتم تسويته بعد', 'Not yet settled'],
  book: ['الأرصدة في الدفاتر', 'Balances in the books'],
  by_method: ['حسب طريقة الدفع', 'By payment method'],
  by_store: ['حسب المتجر', 'By store'],
  gateway: ['البوابة', 'Gateway'],
  orders: ['طلبات', 'orders'],
  amount: ['المبلغ', 'Amount'],
  total: ['الإجمالي', 'Total'],
  account: ['الحساب', 'Account'],
  balance: ['الرصيد', 'Balance'],
  clearing_balance: ['المقاصة', 'Clearing'],
  advances_balance: ['الدفعات المقدمة', 'Advances'],
  method: ['طريقة الدفع', 'Payment method'],
  store: ['المتجر', 'Store'],

  record: ['تسجيل دفعة من بوابة أو شركة شحن', 'Record a payout from a gateway or carrier'],
  save: ['تسجيل التسوية', 'Record settlement'],
  date: ['تاريخ التسوية', 'Settlement date'],
  gross: ['إجمالي المحوَّل', 'Gross transferred'],
  fee: ['رسوم البوابة', 'Gateway fee'],
  fee_vat: ['ضريبة الرسوم', 'VAT on fees'],
  reference: ['مرجع الدفعة', 'Payout reference'],
  included: ['الطلبات المشمولة', 'Orders included'],
  all_of: ['كل طلبات {gateway}: {n}', 'All orders of {gateway}: {n}'],
  all: ['كل الطلبات: {n}', 'All orders: {n}'],
  ticked: ['المحدد: {n} بمبلغ {sum}', 'Chosen: {n}, together {sum}'],
  differs: ['الفرق عن المحوَّل {difference}', '{difference} apart from the transfer'],
  only_first: [
    'تظهر أقدم {shown} من {all:طلب واحد|طلبين|# طلبات|# طلبًا|# طلب}. تظهر البقية بعد تسوية هذه.',
    'These are the oldest {shown} of {all} orders. The others follow once these are settled.',
  ],

  past: ['التسويات السابقة', 'Past settlements'],
  net: ['الصافي إلى البنك', 'Net to bank'],
  take_back: ['إلغاء التسوية', 'Take back'],
  taken_back: ['أُلغيت', 'Taken back'],
  take_back_note: [
    'تعود طلباتها إلى قائمة ما لم تتم تسويته، وتُعكس حركة البنك والرسوم.',
    'Its orders wait for a payout again, and its money and fee are reversed.',
  ],

  accepted: ['الطلبات المقبولة', 'Accepted orders'],
  order: ['الطلب', 'Order'],
  payment: ['الدفع', 'Payment'],
  fulfilment: ['التنفيذ', 'Fulfilment'],
  invoice: ['رقم الفاتورة', 'Invoice no.'],

  mapping: ['ربط الحسابات', 'Account mapping'],
  mapping_note: [
    'كل نوع قيد يُرحَّل إلى حساب في دليل حسابات المنشأة. إن لم يوجد الحساب فلا يُرحَّل شيء ولا يتغير شيء.',
    'Each role posts to an account in the company chart. If the account does not exist nothing is posted and nothing changes.',
  ],
  accounts_only: ['لا يغيّر ربط الحسابات إلا مستخدمو المالية', 'Only accounts users can change the account mapping'],
  missing: [
    'الحساب غير موجود في دليل حسابات المنشأة. أضفه أولًا أو غيّر ربط الحسابات في شاشة المالية: ',
    'The account is not in the company chart. Add it first or change the account mapping in the finance screen: ',
  ],
  exists: ['موجود', 'Exists'],
  not_in_chart: ['غير موجود في الدليل', 'Not in the chart'],
  change: ['تغيير', 'Change'],
  save_account: ['حفظ', 'Save'],
  code: ['رمز الحساب', 'Account code'],
})

export function useFinanceText() {
  const { lang } = useLanguage()
  return (key: Parameters<typeof FINANCE_TEXTS>[1]) => FINANCE_TEXTS(lang, key)
}
