import { moduleTexts } from '../../foundation/text/moduleTexts'

export const boardText = moduleTexts({
  title: ['لوحة المراقبة المباشرة للحضور', 'Live attendance board'],
  all: ['الموظفون', 'Employees'],
  present: ['حضور', 'Present'],
  late: ['متأخرون', 'Late'],
  absent: ['غائبون', 'Absent'],
  remote: ['عن بُعد', 'Remote'],
  open: ['لم يسجلوا انصرافًا', 'No check-out'],
  ot: ['إضافي', 'Overtime'],
  trend: ['آخر 14 يومًا (حضور / تأخر / غياب)', 'Last 14 days (present / late / absent)'],
  hours: ['الدوام', 'Shift'],
  in_out: ['الحضور ← الانصراف', 'In → Out'],
  late_ot: ['تأخر / إضافي', 'Late / OT'],
  no_out: ['بلا انصراف', 'no out'],
  min_late: ['{n} د تأخر', '{n} min late'],
  min_ot: ['+{n} د إضافي', '+{n} min OT'],
  no_results: ['لا نتائج.', 'No results.'],
})
