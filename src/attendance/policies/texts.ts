/*
 * Holds the wording for policies and seasons as pairs, Arabic first and English second, read
 * through `policyText` by language and key. Words in braces are filled in by the callers, so their
 * names must match in both languages.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * `example` ends without a stop because the notice adds either `defaults`, which brings its own,
 * or a bare one. The words for branch, department and employee end in a space, as a name is joined
 * directly to them.
 */
export const policyText = moduleTexts({
  law: [
    'الأساس: نظام العمل السعودي. أجر الساعة = الراتب ÷ {days} ÷ {hours}، والإضافي بنسبة {rate}% (المادة 107).',
    'Base: Saudi Labour Law. Hourly wage = salary ÷ {days} ÷ {hours}, overtime at {rate}% (art. 107).',
  ],
  example: [
    'مثال: راتب 4800 ريال ← أجر الساعة {hour}، وساعتان إضافيتان في يوم عمل = {overtime}',
    'Example: salary 4800 → hourly {hour}, two overtime hours on a workday = {overtime}',
  ],
  defaults: [' (لا توجد سياسة محفوظة بعد، هذه القيم الافتراضية).', ' (no saved policy yet, these are the defaults).'],
  applied: ['ما يطبّقه النظام الآن على الشركة', 'What the system applies to the company now'],
  saved_policies: ['سياسات محفوظة', 'Saved policies'],
  active_policies: ['فعّالة', 'Active'],
  company: ['الشركة كلها (الأساس)', 'Whole company (default)'],
  branch: ['فرع: ', 'Branch: '],
  department: ['قسم: ', 'Department: '],
  employee: ['موظف: ', 'Employee: '],
  off: ['متوقف', 'Off'],
  as_leave: ['{rate}% (إجازة)', '{rate}% (leave)'],
  hours: ['{n:ساعة واحدة|ساعتان|# ساعات|# ساعة}', '{n} h'],

  periods: ['فترات مسجلة', 'Periods'],
  live_today: ['سارية اليوم', 'Active today'],
  all_shifts: ['كل الورديات', 'All shifts'],
  one_time_for_all: [
    'تبدأ الورديات في أوقات مختلفة ({shifts}). أهذا دوامها كلها؟',
    'These shifts begin at different times: {shifts}. Do all of them get these hours?',
  ],

  upcoming_days: ['أيام قادمة', 'Upcoming'],
  by_hr: ['الموارد البشرية', 'HR'],
})
