/*
 * Holds the bilingual wording for recurring invoices: frequencies, payment methods, statuses,
 * template faults, log entries and issue modes. Tables typed by a union from the schedule or the
 * checks stop compiling when that union gains a member without a text here. The event kinds use
 * `satisfies` instead, which keeps their literal keys, and the activity log takes its type of
 * entry from those keys. Two of them, generated_auto and generated_manual, are put together there
 * from a run's outcome and source, so renaming either breaks that link.
 */
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'
import type { Frequency, TemplateStatus } from './schedule'
import type { TemplateFault } from './templateChecks'

/** The files that bring recurring invoices, and their daily job. */
export const RECURRING_MIGRATION = '20261016300000_recurring_and_installments.sql'
/**
 * Its numeric prefix sorts after that of RECURRING_MIGRATION, so applying the files in name order
 * runs this one second.
 */
export const RECURRING_MANAGEMENT_MIGRATION = '20261016800000_recurring_management.sql'

/**
 * The keys are the Frequency values themselves; only the texts may be reworded freely.
 */
export const FREQUENCY_LABELS: Record<Frequency, Bilingual> = {
  weekly: { ar: 'أسبوعي', en: 'Weekly' },
  biweekly: { ar: 'كل أسبوعين', en: 'Every 2 weeks' },
  monthly: { ar: 'شهري', en: 'Monthly' },
  quarterly: { ar: 'ربع سنوي', en: 'Quarterly' },
  semiannual: { ar: 'نصف سنوي', en: 'Every 6 months' },
  yearly: { ar: 'سنوي', en: 'Yearly' },
}
/**
 * Derived from the labels, so a new frequency needs adding in one place only.
 */
export const FREQUENCY_OPTIONS = optionsOf(FREQUENCY_LABELS)

/**
 * These keys are listed by this literal alone, with no union such as Frequency behind them.
 */
export const PAYMENT_METHOD_OPTIONS = optionsOf({
  credit: { ar: 'آجل', en: 'Credit' },
  cash: { ar: 'نقدي', en: 'Cash' },
  bank: { ar: 'تحويل بنكي', en: 'Bank transfer' },
})

/**
 * Also the base of TEMPLATE_STATUS_TEXT, which spreads it and then replaces `paused` and
 * `finished`. A change to `due`, `scheduled` or `stopped` therefore shows in both tables, while
 * one to the other two shows here only. It has to stay above that table, since the spread runs as
 * the module loads.
 */
export const MANAGED_STATUS_TEXT: StatusTable<TemplateStatus> = {
  due: { ar: 'مستحقة الإصدار', en: 'Due now', tone: 'warn' },
  scheduled: { ar: 'مجدولة', en: 'Scheduled', tone: 'info' },
  paused: { ar: 'موقوفة مؤقتًا', en: 'Paused', tone: 'warn' },
  stopped: { ar: 'منتهية نهائيًا', en: 'Stopped', tone: 'none' },
  finished: { ar: 'اكتملت', en: 'Completed', tone: 'good' },
}

/** Where templates aren't managed. */
export const TEMPLATE_STATUS_TEXT: StatusTable<TemplateStatus> = {
  ...MANAGED_STATUS_TEXT,
  paused: { ar: 'موقوفة', en: 'Paused', tone: 'none' },
  finished: { ar: 'منتهية', en: 'Finished', tone: 'good' },
}

/** What is wrong with a template. */
export const MANAGED_ERROR_TEXT: Record<TemplateFault, Bilingual> = {
  title: { ar: 'أدخل اسمًا للقالب', en: 'Enter a template name' },
  customer: { ar: 'اختر العميل', en: 'Choose the customer' },
  items: { ar: 'أضف بندًا واحدًا على الأقل', en: 'Add at least one line' },
  lines: { ar: 'الكمية يجب أن تكون أكبر من صفر', en: 'Quantity must be above zero' },
  start: { ar: 'تاريخ البداية غير صحيح', en: 'Invalid start date' },
  end: { ar: 'تاريخ النهاية قبل البداية', en: 'End is before start' },
  frequency: { ar: 'التكرار غير صحيح', en: 'Invalid frequency' },
  needs_end: {
    ar: 'حدّد تاريخ نهاية أو أقصى عدد فواتير، أو اختر «مفتوح بلا نهاية» عمدًا.',
    en: 'Set an end date or a maximum count, or deliberately choose “open-ended”.',
  },
  auto_credit: { ar: 'الإصدار التلقائي للفواتير الآجلة فقط.', en: 'Auto-issue is for credit invoices only.' },
  max_runs: { ar: 'أقصى عدد فواتير يجب أن يكون 1 أو أكثر', en: 'Maximum invoices must be 1 or more' },
}

/** What the activity log tells of: changes of templates, and what came of their cycles. */
export const RECURRING_EVENT_KINDS = {
  created: { ar: 'إنشاء قالب', en: 'Template created' },
  edited: { ar: 'تعديل', en: 'Edited' },
  paused: { ar: 'إيقاف مؤقت', en: 'Paused' },
  resumed: { ar: 'استئناف', en: 'Resumed' },
  stopped: { ar: 'إنهاء نهائي', en: 'Stopped for good' },
  mode: { ar: 'تغيير وضع الإصدار', en: 'Issue mode changed' },
  reviewed: { ar: 'مراجعة', en: 'Reviewed' },
  deleted: { ar: 'حذف قالب', en: 'Template deleted' },
  generated_auto: { ar: 'صدرت تلقائيًا', en: 'Issued automatically' },
  generated_manual: { ar: 'صدرت يدويًا', en: 'Issued manually' },
  skipped: { ar: 'تخطّي دورة', en: 'Cycle skipped' },
  failed: { ar: 'فشل الإصدار', en: 'Issue failed' },
} satisfies Record<string, Bilingual>

/** Who issues the invoices of a template: somebody who is reminded, or the server. */
export const MODE_TEXT: StatusTable<'remind' | 'auto'> = {
  remind: { ar: 'تذكير', en: 'Reminder', tone: 'none' },
  auto: { ar: 'تلقائي', en: 'Automatic', tone: 'risk' },
}
