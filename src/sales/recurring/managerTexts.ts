import { DAYS } from '../../foundation/text/fillCounts'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What both screens of templates say. */
export const templateText = moduleTexts({
  due_now: ['مستحقة الإصدار', 'Due now'],
  active_templates: ['قوالب نشطة', 'Active templates'],
  monthly_revenue: ['إيراد شهري متوقع', 'Expected monthly revenue'],
  runs_due: ['فواتير متكررة مستحقة الإصدار: {n}', '{n:# recurring invoice is|# recurring invoices are} due.'],
  issue_all: ['إصدار الكل', 'Issue all'],
  templates_due: [
    '{n:قالب واحد مستحق|قالبان مستحقان|# قوالب مستحقة|# قالبًا مستحقًا|# قالب مستحق} الإصدار الآن.',
    '{n:# template|# templates} due now.',
  ],
  issue_due: ['إصدار المستحق', 'Issue due'],
  live: ['قوالب قائمة', 'Live templates'],
  auto: ['تصدر تلقائيًا', 'Auto-issuing'],
  due: ['مستحقة الآن', 'Due now'],
  after: ['بعد {n:فاتورة واحدة|فاتورتين|# فواتير|# فاتورة}', 'after {n}'],
  open: ['مفتوح ⚠', 'Open ⚠'],
})

/** What the manager says around its tabs. */
export const managerText = moduleTexts({
  list: ['القوالب', 'Templates'],
  upcoming: ['القادم', 'Upcoming'],
  activity: ['الحركة', 'Activity'],
  report: ['التقرير الشهري', 'Monthly report'],
  control: ['التحكم والتسليم', 'Control & hand-over'],
  recurring: ['الفواتير المتكررة', 'Recurring invoices'],
  alerts: ['تنبيهات الفواتير المتكررة', 'Recurring invoice alerts'],
  reviewed: ['راجعتُه', 'Reviewed'],
  all_alerts: ['عرض كل التنبيهات ({n})', 'Show all alerts ({n})'],
  fewer: ['إخفاء', 'Show less'],
  upgrade: [
    'نظام إدارة الفواتير المتكررة (الإيقاف والتنبيهات والسجل والتقرير) غير مفعّل بعد. شغّل الملف ',
    'The recurring-invoice management system (pause, alerts, log, report) is not enabled yet. Run ',
  ],
  until_then: [
    ' في Supabase، وإلى حينها يعمل الوضع المبسّط أدناه.',
    ' in Supabase; until then the basic mode below is used.',
  ],
})

/** What the tabs beside the templates say. */
export const reportTabText = moduleTexts({
  range: ['المدى:', 'Range:'],
  days: [DAYS, '{n:# day|# days}'],
  upcoming: ['فواتير قادمة', 'Upcoming invoices'],
  value: ['إجمالي قيمتها', 'Total value'],
  unattended: ['ستصدر تلقائيًا دون تدخل', 'Will issue with no one acting'],
  nothing_scheduled: ['لا توجد فواتير مجدولة في هذه المدة.', 'Nothing is scheduled in this range.'],
  overdue: ['متأخرة', 'Overdue'],
  automatic: ['تلقائي', 'Automatic'],
  manual: ['يدوي بتذكير', 'Manual + reminder'],
  template: ['القالب', 'Template'],
  all_templates: ['كل القوالب', 'All templates'],
  log_note: ['سجل لا يمكن حذفه أو تعديله من التطبيق.', 'A log that cannot be edited or deleted from the app.'],
  no_activity: ['لا توجد حركة بعد.', 'No activity yet.'],
  system: ['النظام', 'System'],
  month: ['الشهر', 'Month'],
  mark_read: ['تم الاطلاع على التقرير', 'Mark report as read'],
  read: ['تم الاطلاع', 'Read'],
  issued: ['فواتير صدرت', 'Issued'],
  auto_manual: ['تلقائية / يدوية', 'Auto / manual'],
  failed: ['فشلت', 'Failed'],
  skipped: ['دورات تُخطيت', 'Cycles skipped'],
  digest: [
    'ملخص بداية الشهر — فواتير قادمة خلال 30 يومًا: {upcoming} · قوالب مفتوحة بلا نهاية: {open_ended} · قوالب تحتاج إلى مراجعة: {needs_review}',
    'Month-start summary: {upcoming:# invoice|# invoices} due in the next 30 days · {open_ended:# open-ended template|# open-ended templates} · {needs_review:# template needs|# templates need} review.',
  ],
  none_issued: ['لم تصدر فواتير متكررة في هذا الشهر.', 'No recurring invoices were issued this month.'],
  by_job: ['تلقائي', 'Auto'],
  by_hand: ['يدوي', 'Manual'],
})

/** What whoever takes over the templates should know. */
export const controlText = moduleTexts({
  running: ['الإصدار التلقائي اليومي مُفعّل على الخادم.', 'The daily auto-issue job is running on the server.'],
  runs_daily: [
    'يعمل كل يوم الساعة 3 فجرًا بتوقيت الرياض. آخر إصدار تلقائي: {last}.',
    'Runs daily at 3am Riyadh time. Last auto issue: {last}.',
  ],
  none_yet: ['لم يحدث بعد', 'none yet'],
  not_running: ['الإصدار التلقائي اليومي غير مُفعّل.', 'The daily auto-issue job is not enabled.'],
  how_to_run: [
    'لن يصدر النظام أي فاتورة وحده. القوالب بوضع «تذكير» تعمل بإصدار يدوي من زر «إصدار المستحق». لتفعيل التلقائي: Supabase ← Database ← Extensions ← فعّل pg_cron ثم أعد تشغيل ملف 20261231140010.',
    'The system will not issue anything by itself. Templates in reminder mode are issued manually with “Issue due”. To enable auto: Supabase → Database → Extensions → enable pg_cron, then re-run 20261231140010.',
  ],
  live: ['قوالب قائمة', 'Live templates'],
  auto: ['تصدر تلقائيًا', 'Auto-issuing'],
  open: ['مفتوحة بلا نهاية', 'Open-ended'],
  review: ['تحتاج مراجعة', 'Need review'],
  hand_over: ['قائمة التسليم والاستلام (عند تغيير المحاسب)', 'Hand-over checklist (when the accountant changes)'],
  auto_some: [
    'قوالب تصدر فواتير تلقائيًا ({n}): {titles}. تأكد أنها ما زالت مطلوبة.',
    '{n:# template auto-issues|# templates auto-issue}: {titles}. Confirm they are still wanted.',
  ],
  auto_none: ['لا توجد قوالب تصدر تلقائيًا.', 'No template auto-issues.'],
  open_some: ['قوالب بلا تاريخ نهاية ({n}): {titles}.', '{n:# template has|# templates have} no end: {titles}.'],
  open_none: ['كل القوالب لها نهاية محددة.', 'Every template has an end.'],
  review_some: ['قوالب لم تُراجع منذ 90 يومًا: {n}.', '{n:# template|# templates} not reviewed for 90 days.'],
  review_none: ['كل القوالب روجعت حديثًا.', 'All templates were reviewed recently.'],
  paused_some: [
    'قوالب موقوفة مؤقتًا: {n} — تأكد هل يجب استئنافها أو إنهاؤها.',
    '{n:# paused template|# paused templates} — decide whether to resume or stop them.',
  ],
  paused_none: ['لا توجد قوالب موقوفة.', 'No paused templates.'],
  review_all: ['راجعتُ كل القوالب وأعتمدها', 'I reviewed all templates — confirm'],
  rules: ['قواعد الأمان المطبّقة', 'Safety rules in force'],
  rule_remind: [
    'كل قالب جديد يبدأ بوضع «تذكير»: لا يصدر شيئًا إلا بضغطة. التحويل إلى «تلقائي» يتطلب إقرارًا صريحًا.',
    'New templates start in reminder mode. Switching to automatic needs an explicit acknowledgement.',
  ],
  rule_end: [
    'لا يُحفظ قالب بلا تاريخ نهاية أو عدد أقصى، إلا إذا اخترت «مفتوح» عمدًا — وسيظهر لك تنبيه دائم عنه.',
    'A template cannot be saved without an end date or a maximum count, unless you deliberately choose open-ended — which keeps a permanent alert.',
  ],
  rule_credit: ['الإصدار التلقائي للفواتير الآجلة فقط (لا نقد ولا تحويل).', 'Auto-issue is for credit invoices only.'],
  rule_failure: [
    'أي فشل في الإصدار يوقف القالب فورًا ويظهر لك تنبيه أحمر؛ لا يتكرر ولا يصدر فاتورة ناقصة.',
    'Any failure pauses the template immediately with a red alert; it never retries blindly or issues a partial invoice.',
  ],
  rule_log: [
    'كل إيقاف أو إنهاء أو تعديل أو إصدار مسجّل بالاسم والوقت في «الحركة» ولا يمكن حذفه.',
    'Every pause, stop, edit and issue is logged with who and when, and cannot be deleted.',
  ],
  rule_resume: [
    'عند الاستئناف تختار: تخطّي الدورات الفائتة أو إصدارها — لا يحدث إصدار جماعي مفاجئ.',
    'On resume you choose to skip or issue missed cycles — there is no surprise bulk issue.',
  ],
})
