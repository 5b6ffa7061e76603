import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the overview of the company's money says. */
export const cashPositionText = moduleTexts({
  approved: ['اعتُمد', 'Approved'],
  rejected: ['رُفض', 'Rejected'],
  cNum: ['الرقم', 'No.'],
  cCust: ['العميل', 'Customer'],
  cDate: ['التاريخ', 'Date'],
  cAmt: ['المبلغ', 'Amount'],
  cSt: ['الحالة', 'Status'],
  cItem: ['الصنف', 'Item'],
  cQty: ['الكمية', 'Qty'],
  cMin: ['الحد الأدنى', 'Min'],
  k_today: ['مبيعات اليوم', "Today's sales"],
  k_month: ['مبيعات الشهر', 'Sales this month'],
  k_low: ['أصناف منخفضة المخزون', 'Low-stock items'],
  trend: ['اتجاه المبيعات (12 شهرًا مقابل السنة السابقة)', 'Sales trend (12 months vs previous year)'],
  sp: ['المبيعات × المشتريات × المصروفات (6 أشهر)', 'Sales × purchases × expenses (6 months)'],
  net: ['صافي النتيجة الشهرية (قبل الرواتب)', 'Monthly net result (before payroll)'],
  liq: ['توزيع السيولة', 'Liquidity split'],
  cash: ['الصندوق', 'Cash box'],
  bank: ['البنك', 'Bank'],
  cats: ['المصروفات حسب التصنيف (هذه السنة)', 'Expenses by category (this year)'],
  other: ['باقي البنود', 'All others'],
  sales: ['مبيعات', 'Sales'],
  buys: ['مشتريات', 'Purchases'],
  exps: ['مصروفات', 'Expenses'],
  recent: ['أحدث الفواتير', 'Latest invoices'],
  runway: ['تغطية المصروفات', 'Expense coverage'],
  runwaySub: ['شهر من السيولة الحالية، دون الرواتب', 'months of current liquidity, without payroll'],
  i_drop: [
    'تتجه مبيعات الشهر إلى أقل من الشهر الماضي بنسبة {n}%.',
    'This month’s sales are heading for {n}% below last month.',
  ],
  i_growth: ['نمو جيد: المبيعات أعلى {n}% من الشهر الماضي.', 'Healthy growth: sales are {n}% above last month.'],
  i_forecast: [
    'بمعدل الأداء الحالي يُتوقع إغلاق الشهر عند {v} (الشهر الماضي {p}).',
    'At the current pace the month should close around {v} (last month {p}).',
  ],
  i_loss: [
    'نتيجة هذا الشهر قبل الرواتب خسارة بقيمة {v} (المبيعات أقل من المشتريات والمصروفات).',
    'This month is running at a loss of {v} before payroll (sales below purchases and expenses).',
  ],
  i_runway: [
    'السيولة الحالية تغطي نحو {n:شهر واحد|شهرين|# أشهر|# شهرًا|# شهر} من متوسط المشتريات والمصروفات، ولا تشمل الرواتب.',
    'Current liquidity covers about {n:# month|# months} of average purchases and expenses, payroll not counted.',
  ],
  i_topExpense: [
    'تصنيف «{name}» يمثل {n}% من مصروفات السنة — راجعه.',
    'Category “{name}” is {n}% of this year’s expenses — review it.',
  ],
  i_lowStock: [
    '{n:صنف واحد|صنفان|# أصناف|# صنفًا|# صنف} عند الحد الأدنى أو أقل — أعد الطلب.',
    '{n:# item is|# items are} at or below minimum — reorder.',
  ],
  i_pending: [
    '{n:طلب واحد|طلبان|# طلبات|# طلبًا|# طلب} بانتظار اعتمادك النهائي.',
    '{n:# request awaits|# requests await} your final approval.',
  ],
  i_steady: ['لا مؤشرات تستدعي القلق حاليًا.', 'Nothing alarming right now.'],
})
