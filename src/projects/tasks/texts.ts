import { DAYS } from '../../foundation/text/fillCounts'
import type { Bilingual } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'
import type { TaskIssue } from './taskRules'

export const TASK_ISSUE_TEXTS: Record<TaskIssue, Required<Bilingual>> = {
  title: { ar: 'أدخل عنوان المهمة', en: 'Enter the task title' },
  dates: { ar: 'تاريخ النهاية قبل البداية', en: 'End is before start' },
  self_dep: { ar: 'لا يمكن أن تعتمد المهمة على نفسها', en: 'A task cannot depend on itself' },
  cycle: { ar: 'اعتماديات دائرية: مهمة تنتظر مهمة تنتظرها', en: 'Circular dependency' },
}

export const taskText = moduleTexts({
  list: ['القائمة', 'List'],
  board: ['اللوحة', 'Board'],
  gantt: ['المخطط الزمني', 'Gantt'],
  calendar: ['التقويم', 'Calendar'],
  time: ['الوقت', 'Time'],
  risks: ['المخاطر', 'Risks'],

  search: ['ابحث في المهام…', 'Search tasks…'],
  all_assignees: ['كل المسؤولين', 'All assignees'],
  unassigned: ['بلا مسؤول', 'Unassigned'],
  all_priorities: ['كل الأولويات', 'All priorities'],
  all_stages: ['كل المراحل', 'All stages'],
  overdue_only: ['المتأخرة فقط', 'Overdue only'],
  show_done: ['إظهار المنجزة', 'Show completed'],
  clear: ['مسح الفلاتر', 'Clear filters'],
  group_by: ['التجميع', 'Grouping'],
  order: ['الترتيب', 'Order'],

  tasks: ['المهام', 'Tasks'],
  task: ['المهمة', 'Task'],
  assignee: ['المسؤول', 'Assignee'],
  due: ['الاستحقاق', 'Due'],
  priority: ['الأولوية', 'Priority'],
  stage: ['المرحلة', 'Stage'],
  status: ['الحالة', 'Status'],
  progress: ['الإنجاز', 'Progress'],
  none_in_view: ['لا توجد مهام مطابقة للعرض الحالي.', 'No tasks match the current view.'],
  quick_add: ['أضف مهمة… (Enter)', 'Add a task… (Enter)'],
  add: ['إضافة', 'Add'],
  not_added: ['تعذرت إضافة المهمة', 'Could not add the task'],
  subtasks_of: ['المهام الفرعية', 'Sub-tasks'],
  done: ['منجزة', 'Done'],
  open: ['مفتوحة', 'Open'],
  cancelled: ['ملغاة', 'Cancelled'],

  title: ['العنوان', 'Title'],
  title_missing: ['أدخل العنوان', 'Enter the title'],
  mark_done: ['إنجاز المهمة', 'Mark done'],
  reopen: ['منجزة — إعادة فتح', 'Done — reopen'],
  delete: ['حذف المهمة', 'Delete task'],
  delete_sure: [
    'حذف هذه المهمة نهائيًا (مع مهامها الفرعية وتعليقاتها)؟',
    'Delete this task for good (with its sub-tasks and comments)?',
  ],
  parent: ['المهمة الأم', 'Parent task'],
  hours: ['الساعات المقدرة', 'Estimated hours'],
  start: ['تاريخ البداية', 'Start date'],
  due_date: ['تاريخ الاستحقاق', 'Due date'],
  from_subtasks: ['من المهام الفرعية', 'from sub-tasks'],
  needs_sql: [
    'يحتاج الوصف والوسوم والمهام الفرعية وقائمة التحقق والتعليقات إلى تشغيل ملف 38_projects_velquor.sql في Supabase.',
    'Description, tags, sub-tasks, checklist and comments need the 38_projects_velquor.sql file run in Supabase.',
  ],
  tags: ['الوسوم (مفصولة بفواصل)', 'Tags (comma separated)'],
  description: ['الوصف', 'Description'],
  new_subtask: ['مهمة فرعية جديدة…', 'New sub-task…'],
  checklist: ['قائمة التحقق', 'Checklist'],
  new_item: ['بند جديد…', 'New item…'],
  remove: ['إزالة', 'Remove'],
  comments: ['التعليقات', 'Comments'],
  write_comment: ['اكتب تعليقًا…', 'Write a comment…'],
  send: ['إرسال', 'Send'],

  high_wip: ['حمل عمل مرتفع', 'High WIP'],
  plan: ['خطة المهمة', 'Plan'],
  est_hours: ['الساعات المقدرة', 'Est. hours'],
  depends_on: ['تعتمد على', 'Depends on'],
  add_dependency: ['ابحث عن مهمة…', 'Find a task…'],

  period: ['المدة', 'Period'],
  gantt_empty: [
    'حدد للمهام تواريخ بداية أو نهاية (من بطاقة المهمة على اللوحة) لتظهر هنا.',
    'Give tasks start/end dates (from the task card on the board) to see them here.',
  ],
  gantt_legend: [
    'الإطار الداكن = المسار الحرج (أطول سلسلة اعتماديات) · الأحمر = متأخرة · الخط الأحمر = اليوم',
    'Dark outline = critical path (longest dependency chain) · red = late · red line = today',
  ],
  gantt_drag: ['اسحب الشريط لنقل المهمة، أو طرفه لتغيير مدتها', 'drag a bar to move it, or its edge to resize'],
  conflicts: [
    '{n:مهمة واحدة تبدأ قبل انتهاء ما تعتمد|مهمتان تبدآن قبل انتهاء ما تعتمدان|# مهام تبدأ قبل انتهاء ما تعتمد|# مهمة تبدأ قبل انتهاء ما تعتمد} عليه.',
    '{n:# task starts before its|# tasks start before their} dependency ends.',
  ],
  starts_early: ['تبدأ قبل انتهاء: {names}', 'Starts before this ends: {names}'],
  undated: [
    'لا تظهر {n:مهمة واحدة|مهمتان|# مهام|# مهمة} بلا تواريخ.',
    '{n:# task without dates is|# tasks without dates are} not shown.',
  ],
  days: [DAYS, '{n:# day|# days}'],
  days_short: [DAYS, '{n} d'],

  previous_month: ['الشهر السابق', 'Previous month'],
  next_month: ['الشهر التالي', 'Next month'],
  today: ['اليوم', 'Today'],
  project_start: ['بداية المشروع', 'Project start'],
  calendar_hint: [
    'اسحب المهمة إلى يوم آخر لإعادة جدولتها. الأحمر = متأخرة.',
    'Drag a task to another day to reschedule it. Red = overdue.',
  ],
  no_date: [
    'لا تظهر {n:مهمة واحدة|مهمتان|# مهام|# مهمة} بلا تاريخ.',
    '{n:# task without a date is|# tasks without a date are} not shown.',
  ],

  from_template: ['ابدأ من قالب', 'Start from a template'],
  template_start: ['تاريخ البداية', 'Start date'],
  add_template: ['أضف مهام القالب', 'Add template tasks'],
  make_template: ['أنشئ مهام القالب', 'Add template tasks'],

  time_missing: [
    'يحتاج تتبع الوقت إلى ملف 20261014900000_projects_boards.sql.',
    'Time tracking needs 20261014900000_projects_boards.sql.',
  ],
  logged: ['الساعات المسجلة', 'Logged hours'],
  estimated: ['المقدرة', 'Estimated'],
  over_estimate: ['تجاوزت التقدير', 'Over estimate'],
  employee: ['الموظف', 'Employee'],
  no_task: ['— بلا مهمة —', '— no task —'],
  date: ['التاريخ', 'Date'],
  log: ['تسجيل', 'Log'],
  hours_worked: ['الساعات', 'Hours'],
  h: ['س', 'h'],

  risks_missing: [
    'يحتاج سجل المخاطر إلى ملف 20261014900000_projects_boards.sql.',
    'The risk register needs 20261014900000_projects_boards.sql.',
  ],
  open_risks: ['مخاطر مفتوحة', 'Open'],
  high_risks: ['مرتفعة', 'High'],
  exposure: ['مؤشر التعرّض', 'Exposure score'],
  risk: ['الخطر', 'Risk'],
  probability: ['الاحتمال', 'Probability'],
  impact: ['الأثر', 'Impact'],
  mitigated: ['تمت المعالجة', 'Mitigated'],
  handled: ['معالَج', 'Handled'],
  no_risks: ['لا توجد مخاطر مسجلة', 'No risks recorded'],
})
export type TaskTextKey = Parameters<typeof taskText>[1]
