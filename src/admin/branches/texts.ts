import { addRefusals } from '../../foundation/forms/saveMessages'
import { DAYS_AFTER } from '../../foundation/text/fillCounts'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const branchText = moduleTexts({
  title: ['إدارة الفروع', 'Branches'],
  subtitle: [
    'دليل الفروع والمستودعات ومراكز التوزيع. لكل منها رمز متسلسل (BR01…) ومركز تكلفة مرتبط تأتي منه نتائجه من مستنداته.',
    'Directory of branches, warehouses and distribution centres. Each gets a sequential code (BR01…) and a linked cost centre so its results come from its own documents.',
  ],
  mon: ['المراقبة', 'Monitoring'],
  dir: ['الفروع', 'Branches'],
  ops: ['الأوراق والالتزامات', 'Papers & obligations'],
  fleet: ['الأسطول', 'Fleet'],

  // How long
  expired: [`منتهية منذ ${DAYS_AFTER}`, 'Expired {n}d ago'],
  expires: [`تنتهي بعد ${DAYS_AFTER}`, 'Expires in {n}d'],
  expires_today: ['تنتهي اليوم', 'Expires today'],
  valid: ['سارية', 'Valid'],
  days_ago: [` — منتهية منذ ${DAYS_AFTER}`, ' — {n}d ago'],
  in_days: [` — بعد ${DAYS_AFTER}`, ' — in {n}d'],
  on_day: [' — اليوم', ' — today'],
  km_left: [' — متبقي {k} كم', ' — {k} km left'],
  km: ['{k} كم', '{k} km'],
  overdue_days: ['متأخر {n:يومًا واحدًا|يومين|# أيام|# يومًا|# يوم}', '{n}d overdue'],
  due_today: ['يستحق اليوم', 'Due today'],
  due_days: [`يستحق بعد ${DAYS_AFTER}`, 'Due in {n}d'],
  upcoming: ['قادم', 'Upcoming'],
  ended: ['منتهٍ', 'Ended'],
  inactive: ['موقوف', 'Paused'],

  // The dashboard
  from: ['من', 'From'],
  to: ['إلى', 'To'],
  no_period: ['اختر تاريخي «من» و«إلى» لعرض الأرقام.', 'Choose "From" and "To" to see the figures.'],
  figures_note: [
    'الأرقام قبل الضريبة، من مستندات كل فرع (الفواتير والمصروفات) عبر مركز تكلفته. الفرع بلا مركز تكلفة لا تظهر له نتائج، ولا تُخصم من النتيجة تكلفة البضاعة المباعة.',
    'Figures come from each branch’s own documents (invoices and expenses) through its cost centre, before VAT. A branch without a cost centre shows no results. What the sold goods cost isn’t taken off.',
  ],
  unplaced_sales: [
    'مبيعات أخرى بقيمة {v} لم تُسجَّل على أي فرع: اختر مركز تكلفة الفرع عند إصدار الفاتورة.',
    'Another {v} of sales isn’t booked on any branch: choose the branch’s cost centre when issuing the invoice.',
  ],
  active_branches: ['الفروع النشطة', 'Active branches'],
  branch: ['الفرع', 'Branch'],
  staff: ['الموظفون', 'Staff'],
  registers: ['نقاط البيع', 'Registers'],
  open_shifts: ['{n} ({k} مفتوحة)', '{n} ({k} open)'],
  net_sales: ['صافي المبيعات', 'Net sales'],
  expenses: ['المصروفات', 'Expenses'],
  result: ['النتيجة', 'Result'],
  result_before_pay: ['النتيجة (قبل الرواتب)', 'Result (before payroll)'],
  payroll: ['الرواتب الشهرية', 'Monthly payroll'],
  performance: ['أداء الفروع', 'Branch performance'],
  link_centre: ['اربط مركز تكلفة', 'Link a cost centre'],
  shared_centre: ['مركز تكلفة مشترك', 'Shared cost centre'],
  no_branches: ['لا توجد فروع بعد.', 'No branches yet.'],
  alerts: ['تنبيهات الفروع ({n})', 'Branch alerts ({n})'],
  no_alerts: ['لا شيء ينتهي أو متأخر.', 'Nothing is expiring or late.'],
  red: ['متأخر', 'Late'],
  amber: ['قريب', 'Soon'],

  // The registers
  warehouses: ['المستودعات', 'Warehouses'],
  with_centre: ['بمركز تكلفة', 'With cost centre'],
  employees: ['الموظفون', 'Employees'],
  no_branch: ['بلا فرع', 'No branch'],
  not_assigned: ['— غير محدد —', '— none —'],
  branch_payroll: ['رواتب الفروع الشهرية', 'Monthly branch payroll'],
  active_papers: ['وثائق سارية', 'Active papers'],
  expiring_soon: ['تنتهي قريبًا', 'Expiring soon'],
  expired_ones: ['منتهية', 'Expired'],
  renewed: [
    'جُددت لسنة أخرى. راجع التواريخ وعدّلها عند الحاجة.',
    'Renewed for another year. Check the dates and edit if needed.',
  ],
  overdue: ['متأخرة', 'Overdue'],
  due_soon: ['تستحق قريبًا', 'Due soon'],
  monthly_load: ['العبء الشهري التقريبي', 'Approx. monthly load'],
  paid_year: ['المسدد هذا العام', 'Paid this year'],

  // Payments
  pay: ['سداد', 'Pay'],
  due_line: ['استحقاق {date} · {branch}', 'Due {date} · {branch}'],
  actual_amount: ['المبلغ الفعلي (قد يختلف في الفواتير المتغيرة)', 'Actual amount (may differ for variable bills)'],
  paid_on: ['تاريخ السداد', 'Paid on'],
  method: ['الطريقة', 'Method'],
  pay_note: [
    'يُسجل مصروف على مركز تكلفة الفرع مع قيد الصندوق أو البنك، ثم ينتقل الاستحقاق إلى الدورة التالية. إن كان مسجلًا من قبل، مثلًا من كشف البنك أو بفاتورة مورد، فلا تسدده هنا، بل انقل «الاستحقاق القادم» إلى الدورة التالية من «تعديل».',
    'An expense is booked on the branch cost centre and the cash/bank entry made; the due date then moves to the next cycle. If it is booked already, say from the bank’s statement or by a supplier’s bill, don’t pay it here: move “Next due date” to the next cycle by “Edit”.',
  ],
  confirm_payment: ['تأكيد السداد', 'Confirm payment'],
  paid: ['سُدد الالتزام وسُجل المصروف.', 'Obligation paid and expense booked.'],
  take_back: ['تراجع', 'Take back'],
  take_back_payment: ['التراجع عن آخر سداد', 'Take back the last payment'],
  take_back_service: ['التراجع عن الصيانة', 'Take back the service'],
  payment_goes_back: [
    'سداد استحقاق {date} بمبلغ {amount} يُعكس، ويعود الاستحقاق إلى تاريخه.',
    'The payment of {amount} for {date} is reversed, and that day is due again.',
  ],
  service_goes_back: [
    'يُحذف سجل الصيانة، ويُعكس المصروف الذي سُجل معه.',
    'The record is deleted, and the expense that was booked with it is reversed.',
  ],
  payment_taken_back: ['أُلغي السداد.', 'The payment was taken back.'],
  service_taken_back: ['أُلغيت الصيانة ومصروفها.', 'The service and its expense were taken back.'],

  // The fleet
  active_vehicles: ['مركبات تعمل', 'Active vehicles'],
  in_maintenance: ['في الصيانة', 'In maintenance'],
  red_alerts: ['تنبيهات حمراء', 'Red alerts'],
  upcoming_alerts: ['تنبيهات قادمة', 'Upcoming alerts'],
  ok: ['سليمة', 'OK'],
  coming_up: ['قادمة', 'Coming up'],
  total_cost: ['إجمالي تكلفة الصيانة', 'Total maintenance cost'],
  trips: ['الرحلات', 'Trips'],
  total_km: ['إجمالي الكيلومترات', 'Total km'],

  // Refusals
  paper_not_active: ['هذه الوثيقة ليست سارية أو حُذفت', 'This paper is no longer active, or was deleted'],
  obligation_paid: ['سُددت هذه الدورة من قبل.', 'This cycle was already paid.'],
  obligation_changed: [
    'تغير هذا الالتزام في هذه الأثناء، فراجعه',
    'This obligation has changed in the meantime; look at it again',
  ],
  obligation_later: ['سُددت دورة لاحقة، فألغِ سدادها أولًا', 'A later cycle was paid; take that back first'],
  service_booked: [
    'تكلفة الصيانة مسجلة مصروفًا. تراجع عن الصيانة لتصحيحها.',
    'The cost of this service is booked. Take back the service to correct it.',
  ],
  service_of_branch: [
    'تكلفة هذه الصيانة مسجلة على فرع المركبة الأخرى. تراجع عن الصيانة، ثم سجّلها من جديد. وإن كان شهرها مقفلًا فسجّلها دون مصروف، وأدخل المصروف بتاريخ في شهر مفتوح.',
    'The cost of this service is booked at the branch of the other vehicle. Take back the service, then log it anew. If its month is closed, log it without an expense, and enter that on a day of an open month.',
  ],
  odometer_back: [
    'العداد أقل مما سُجل في الرحلات والصيانات. صححها أولًا.',
    'Trips or services were recorded at a higher odometer. Correct them first.',
  ],
})

addRefusals(
  branchText,
  'paper_not_active',
  'obligation_paid',
  'obligation_changed',
  'obligation_later',
  'odometer_back',
  'service_booked',
  'service_of_branch',
)
