import { addRefusals } from '../../foundation/forms/saveMessages'
import { DAYS_AFTER } from '../../foundation/text/fillCounts'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What changing and billing templates says. */
export const recurringText = moduleTexts({
  template_stopped: [
    'القالب المنتهي نهائيًا لا يُعدَّل. أنشئ قالبًا جديدًا.',
    'A permanently stopped template cannot be edited. Create a new one.',
  ],
  template_issued: [
    'صدرت فواتير من هذا القالب أو سُجّلت دوراته، فلا يُحذف. يمكنك إنهاؤه.',
    'This template has issued invoices or handled cycles, so it can’t be deleted. You can stop it.',
  ],
  passed_while_paused: ['مرّت أثناء الإيقاف', 'Passed while paused'],
  template_had_ended: ['كان القالب منتهيًا قبل تمديده', 'It had ended before it was prolonged'],
  issue_failed: ['تعذّر الإصدار: {message}', 'Issue failed: {message}'],
  issued_and_failed: [
    'أُصدرت {issued} وفشلت {failed} — راجع التنبيهات.',
    '{issued} issued, {failed} failed — see alerts.',
  ],
  issued: ['أُصدرت {issued:فاتورة واحدة|فاتورتان|# فواتير|# فاتورة}.', '{issued:# invoice|# invoices} issued.'],
  catch_up: [
    'ستصدر {n:فاتورة واحدة|فاتورتان|# فواتير|# فاتورة}، أولاها بتاريخ {date}. إن كانت قد صدرت خارج النظام فغيّر في القالب تاريخ أول فاتورة إلى موعد الفاتورة القادمة، وهذا ممكن ما لم تصدر منه فاتورة.',
    '{n:# invoice|# invoices} will be issued, the first for {date}. If they were billed elsewhere, change the template’s first invoice date to the day of the next invoice. That is possible until its first is issued.',
  ],
  nothing_due: ['لا توجد فواتير مستحقة.', 'Nothing is due.'],
  done: ['تم وسُجّل في الحركة.', 'Done and logged.'],
  all_reviewed: ['اعتُمدت مراجعة كل القوالب.', 'All templates marked as reviewed.'],
})
addRefusals(recurringText, 'template_stopped', 'template_issued', 'passed_while_paused', 'template_had_ended')

/** What the dialog of an action asks. */
export const actionText = moduleTexts({
  pause: ['إيقاف مؤقت', 'Pause'],
  pause_text: [
    'لن تُصدر أي فاتورة من هذا القالب أثناء الإيقاف. يمكنك تحديد تاريخ لاستئنافه تلقائيًا، أو تركه فارغًا ليبقى موقوفًا حتى تستأنفه أنت.',
    'No invoices will be issued while paused. Set a date to resume automatically, or leave it empty to stay paused until you resume it.',
  ],
  resume: ['استئناف القالب', 'Resume'],
  resume_text: [
    'اختر ما يحدث للدورات التي مرّت أثناء الإيقاف.',
    'Choose what happens to the cycles that passed while paused.',
  ],
  stop: ['إنهاء نهائي', 'Stop for good'],
  stop_text: [
    'الإنهاء نهائي: لن تصدر منه أي فاتورة بعد الآن ولا يمكن إعادة تشغيله (أنشئ قالبًا جديدًا إن احتجت). الفواتير التي صدرت سابقًا تبقى كما هي.',
    'Stopping is permanent: no more invoices will be issued and it cannot be restarted (create a new template if needed). Invoices already issued stay as they are.',
  ],
  auto: ['تفعيل الإصدار التلقائي', 'Turn on auto-issue'],
  auto_text: [
    'سيُصدر النظام الفاتورة من «{title}» تلقائيًا في موعدها كل يوم الساعة 3 فجرًا دون أن يضغط أحد أي زر، وتُسجَّل في الحركة والتنبيهات.',
    'The system will issue «{title}» by itself on its due date (daily check at 3am) without anyone pressing a button. It is logged in the activity and alerts.',
  ],
  no_end: [' تنبيه: هذا القالب بلا تاريخ نهاية.', ' Note: this template has no end date.'],
  remind: ['التحويل إلى وضع التذكير', 'Switch to reminder mode'],
  remind_text: [
    'لن تصدر الفواتير تلقائيًا؛ ستظهر لك تنبيهات عند الاستحقاق وتصدرها يدويًا.',
    'Invoices will no longer be issued automatically; you will get alerts when due and issue them manually.',
  ],
  reason: ['السبب (يُحفظ في السجل)', 'Reason (kept in the log)'],
  until: ['استئناف تلقائي بتاريخ (اختياري)', 'Resume automatically on (optional)'],
  until_passed: ['اختر تاريخًا بعد اليوم', 'Choose a date after today'],
  skip: ['تخطّي الدورات الفائتة (الأكثر أمانًا)', 'Skip the missed cycles (safest)'],
  catch: ['إصدار الدورات الفائتة', 'Issue the missed cycles'],
  stop_ack: ['أفهم أن الإنهاء نهائي.', 'I understand stopping is permanent.'],
  auto_ack: ['أفهم أن الفواتير ستصدر دون تدخل أحد.', 'I understand invoices will be issued without anyone acting.'],
  confirm: ['تأكيد', 'Confirm'],
})

/** What the log tells of a change. */
export const activityText = moduleTexts({
  until: ['حتى', 'until'],
  no_resume: ['بلا تاريخ استئناف', 'no resume date'],
  lines: ['البنود', 'lines'],
})

/** What somebody should know of the templates and their invoices. */
export const alertText = moduleTexts({
  failed: ['فشل إصدار فاتورة «{title}» بتاريخ {date}: {note}', 'Issuing «{title}» for {date} failed: {note}'],
  cron: [
    'يوجد قوالب بوضع «إصدار تلقائي» لكن المهمة المجدولة غير مفعّلة على الخادم؛ لن تُصدر شيئًا حتى تُفعَّل.',
    'Templates are set to auto-issue but the scheduled job is not enabled on the server; nothing will be issued until it is.',
  ],
  due_auto: [
    '«{title}» مستحقة وستصدر تلقائيًا في التشغيل القادم.',
    '«{title}» is due and will issue automatically on the next run.',
  ],
  due: [
    '«{title}» مستحقة الإصدار الآن (وضع التذكير — تُصدر يدويًا).',
    '«{title}» is due now (reminder mode — issue it manually).',
  ],
  soon_auto: [
    `«{title}» ({customer}) ستصدر تلقائيًا خلال ${DAYS_AFTER} بتاريخ {date}.`,
    '«{title}» ({customer}) will auto-issue in {n:# day|# days} on {date}.',
  ],
  soon: [
    `«{title}» ({customer}) ستصدر خلال ${DAYS_AFTER} بتاريخ {date}.`,
    '«{title}» ({customer}) will be due in {n:# day|# days} on {date}.',
  ],
  open: [
    '«{title}» مفتوحة بلا تاريخ نهاية وستستمر حتى توقفها يدويًا.',
    '«{title}» has no end and will continue until you stop it.',
  ],
  review: [
    '«{title}» لم تُراجَع منذ أكثر من 90 يومًا؛ تأكد أنها ما زالت صحيحة.',
    '«{title}» has not been reviewed for over 90 days; confirm it is still valid.',
  ],
  resume: ['«{title}» ستُستأنف تلقائيًا بتاريخ {date}.', '«{title}» will resume on {date}.'],
  paused: ['«{title}» موقوفة{reason} بلا تاريخ استئناف.', '«{title}» is paused{reason} with no resume date.'],
  issued: [
    'صدرت تلقائيًا الفاتورة {number} من «{title}» بتاريخ {date}.',
    'Auto-issued {number} from «{title}» on {date}.',
  ],
  digest: ['تقرير الفواتير المتكررة لشهر {date} جاهز.', 'The recurring-invoice report for {date} is ready.'],
})
