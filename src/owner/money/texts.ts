/*
 * Holds the Arabic and English wording for the operator's money: category names, the cockpit's
 * titles and notices, and the sentences of the month diagnosis. Each text is a pair with Arabic
 * first. Names in braces, such as {x}, {v} or {payers}, are filled in by the calling code, so they
 * must be spelled alike in both languages and match the values that diagnosePlatformMonth passes.
 * The payers_ phrases are set into the revenue sentences, which is why they have no full stop.
 * flowText names more categories than the cockpit draws, since its keys follow the schema's
 * expense categories.
 */
import type { PlatformExpense } from '../../foundation/backend/schema'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the cockpit, the diagnosis and the ledger call the kinds of money that the operator takes in and spends. */
export const flowText = moduleTexts<'revenue' | PlatformExpense['category']>({
  revenue: ['إيرادات المنصة الإجمالية', 'Gross platform revenue'],
  opex: ['المصروفات التشغيلية الإجمالية', 'Gross operational expenditures'],
  liabilities: ['التزامات المنصة', 'Platform liabilities'],
  cloud: ['تكاليف الحوسبة السحابية', 'Cloud computing costs'],
  gateway: ['بوابات الدفع والرسوم الحكومية/SaaS', 'Payment gateways & government/SaaS fees'],
  marketing: ['التسويق', 'Marketing'],
  tools: ['أدوات واشتراكات', 'Tools & subscriptions'],
  salaries: ['رواتب', 'Salaries'],
  government: ['رسوم حكومية', 'Government fees'],
  legal: ['قانونية ومحاسبية', 'Legal & accounting'],
  other: ['أخرى', 'Other'],
  vat: ['سداد ضريبة القيمة المضافة للهيئة', 'VAT paid to the authority'],
})

/**
 * In negative and unknown, {n:…} lists the wordings for different counts, separated by | with #
 * for the number itself; fillCounts picks one. English has singular and then plural, Arabic has
 * more forms, and the order matters. With n = 3 the English notice reads “3 rows with a negative
 * amount were counted as positive values” and ends in “them”, because both places in the sentence
 * follow the same n. net_formula puts into words the subtraction made in sumPlatformFlows, so a
 * change to one needs the other.
 */
export const cockpitText = moduleTexts({
  title: ['محرك جرد ومعايرة الأرباح بالـ SAR', 'Platform Profit Inventory & Calibration Engine (SAR)'],
  flows: [
    'دورة تدفق المنصة — كل فئة قيمة موجبة بالـ SAR',
    'Platform cash cycle — every category is a positive SAR value',
  ],
  net: ['صافي أرباح المنصة', 'Net platform earnings'],
  net_formula: [
    'صافي أرباح المنصة = الإيرادات الإجمالية − (المصروفات التشغيلية + الالتزامات + الحوسبة السحابية + بوابات الدفع والرسوم). الإيرادات من مدفوعات الاشتراكات المسجّلة في دفتر المنصة.',
    'Net platform earnings = Gross revenue − (Operational expenditures + Liabilities + Cloud computing + Payment gateways & fees). Revenue comes from the subscription payments recorded in the platform ledger.',
  ],
  negative: [
    'تنبيه جودة بيانات: {n:سجل واحد بمبلغ سالب حُسب|سجلان بمبلغ سالب حُسبا|# سجلات بمبلغ سالب حُسبت|# سجلًا بمبلغ سالب حُسب|# سجل بمبلغ سالب حُسب} كقيمة موجبة بدل أن يقلب الرسم — راجع {n:هذا السجل|هذين السجلين|هذه السجلات|هذه السجلات}.',
    'Data-quality notice: {n:# row with a negative amount was counted as a positive value|# rows with a negative amount were counted as positive values} instead of inverting the chart — please review {n:it|them}.',
  ],
  unknown: [
    '{n:مصروف واحد بفئة غير معروفة احتُسب|مصروفان بفئة غير معروفة احتُسبا|# مصروفات بفئة غير معروفة احتُسبت|# مصروفًا بفئة غير معروفة احتُسب|# مصروف بفئة غير معروفة احتُسب} ضمن المصروفات التشغيلية.',
    '{n:# expense row with an unknown category was|# expense rows with an unknown category were} counted under operational expenditures.',
  ],

  diag_title: ['مساعد التشخيص والتحليل المالي الذكي', 'Intelligent Financial Diagnostics Panel'],
  diag_basis: [
    'مقارنة شهرية حيّة من دفتر المنصة — الأرقام على أساس صافي أرباح المنصة',
    'Live month-over-month comparison from the platform ledger — figures are net platform earnings',
  ],
  diag_empty: [
    'لا توجد بيانات مالية كافية للتشخيص بعد — سجّل إيرادات أو مصروفات في دفتر المنصة.',
    'Not enough financial data to run the diagnostics yet — record revenue or expenses in the platform ledger.',
  ],
  diag_drivers: ['ما الذي حرّك صافي أرباح المنصة؟', 'What moved net platform earnings?'],
})

/** Why a month earned more or less than the one before. */
export const PLATFORM_DIAGNOSIS_TEXTS = moduleTexts({
  rose: ['ارتفع', 'rose'],
  fell: ['انخفض', 'fell'],
  unchanged: ['لم يتغيّر', 'was unchanged'],
  headline: ['{verb} صافي أرباح المنصة من {a} إلى {b}{pct}.', 'Net platform earnings {verb} from {a} to {b}{pct}.'],
  top_driver: ['أكبر عامل مؤثر: {label} ({v}).', 'Biggest driver: {label} ({v}).'],
  payers_rose: ['زيادة المشتركين الدافعين من {p} إلى {c}', 'paying subscribers up from {p} to {c}'],
  payers_equal: ['ثبات عدد المشتركين الدافعين ({c})', 'paying subscribers unchanged at {c}'],
  payers_fell: ['انخفاض المشتركين الدافعين من {p} إلى {c}', 'paying subscribers down from {p} to {c}'],
  revenue_up_new: [
    'الإيرادات: ارتفعت إيرادات المنصة {x}% مع {payers}.',
    'Revenue: platform revenue rose {x}% with {payers}.',
  ],
  revenue_up: [
    'الإيرادات: ارتفعت إيرادات المنصة {x}% مع {payers} — النمو من تجديدات أو ترقيات باقات لا من مشتركين جدد.',
    'Revenue: platform revenue rose {x}% with {payers} — the growth came from renewals or plan upgrades, not new subscribers.',
  ],
  revenue_first: [
    'الإيرادات: سُجّلت أول إيرادات للمنصة بقيمة {v} بعد شهر بلا إيرادات.',
    'Revenue: the first platform revenue of {v} was recorded after a month with none.',
  ],
  revenue_down: [
    'الإيرادات: انخفضت إيرادات المنصة {x}% — {payers}.',
    'Revenue: platform revenue fell {x}% — {payers}.',
  ],
  revenue_taken_back: [
    'الإيرادات: أعادت الإشعارات الدائنة {v} أكثر مما دُفع هذا الشهر.',
    'Revenue: credit notes took back {v} more than was paid this month.',
  ],
  expense_driven: [
    'تنبيه مالي: انخفاض صافي أرباح المنصة لا يعود لتراجع الإيرادات، بل لارتفاع إجمالي المصروفات بمقدار {v}.',
    'Financial alert: the drop in net platform earnings is not due to weaker revenue, but to total expenses rising by {v}.',
  ],
  cloud_up_new: [
    'الحوسبة السحابية: ارتفعت تكاليف الحوسبة السحابية {x}% تزامناً مع زيادة عدد المشتركين الدافعين.',
    'Cloud computing: cloud costs rose {x}%, in step with more paying subscribers.',
  ],
  cloud_up: [
    'الحوسبة السحابية: ارتفعت تكاليف الحوسبة السحابية {x}% دون زيادة في عدد المشتركين الدافعين — راجع استهلاك الخوادم والباقة المشتركة.',
    'Cloud computing: cloud costs rose {x}% with no increase in paying subscribers — review server usage and the shared plan.',
  ],
  cloud_first: [
    'الحوسبة السحابية: سُجّلت تكاليف حوسبة سحابية بقيمة {v} ولم تكن هناك تكاليف في الشهر السابق.',
    'Cloud computing: cloud costs of {v} were recorded with none in the previous month.',
  ],
  gateway_warn: [
    'بوابات الدفع والرسوم: ارتفعت رسوم بوابات الدفع والرسوم الحكومية/SaaS إلى {v}، وهي من أسباب تراجع صافي أرباح المنصة هذا الشهر.',
    'Gateways & fees: payment-gateway and government/SaaS fees rose to {v}, one of the reasons net platform earnings fell this month.',
  ],
  gateway_info: [
    'بوابات الدفع والرسوم: سُجّلت رسوم بوابات الدفع والرسوم الحكومية/SaaS بقيمة {v} هذا الشهر دون أن ينخفض صافي الأرباح بسببها.',
    'Gateways & fees: payment-gateway and government/SaaS fees of {v} were recorded this month without reducing net earnings.',
  ],
  liabilities_warn: [
    'الالتزامات: سُجّلت التزامات بقيمة {v} هذا الشهر وأسهمت في تراجع الصافي؛ هي لا تعكس تراجعاً في أداء المنصة التشغيلي.',
    'Liabilities: liabilities of {v} were recorded this month and contributed to the drop in net earnings; they do not reflect weaker operating performance.',
  ],
  liabilities_info: [
    'الالتزامات: سُجّلت التزامات بقيمة {v} هذا الشهر.',
    'Liabilities: liabilities of {v} were recorded this month.',
  ],
  no_prev: [
    'لا توجد بيانات للشهر السابق للمقارنة؛ تُعرض أرقام الشهر الحالي فقط.',
    'There is no previous-month data to compare against; only the current month is shown.',
  ],
  stable: [
    'لا توجد تغيّرات جوهرية تستدعي تنبيهاً هذا الشهر.',
    'No significant variances this month that call for an alert.',
  ],
})
