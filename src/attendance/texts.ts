import { addRefusals } from '../foundation/forms/saveMessages'
import { moduleTexts } from '../foundation/text/moduleTexts'

/** What the screens of attendance say alike. */
export const attendanceText = moduleTexts({
  employee: ['الموظف', 'Employee'],
  shift: ['الوردية', 'Shift'],
  status: ['الحالة', 'Status'],
  date: ['التاريخ', 'Date'],
  in: ['الحضور', 'In'],
  out: ['الانصراف', 'Out'],
  result: ['الحساب', 'Result'],
  no_employees: ['لا يوجد موظفون.', 'No employees.'],
  no_shift: ['بلا وردية', 'No shift'],
  late: ['تأخير', 'Late'],
  early: ['مبكر', 'Early'],
  overtime: ['إضافي', 'OT'],
  on_time: ['منتظم', 'On time'],
  no_work: ['لا عمل في العطلة', 'No work on the holiday'],
  no_out: ['بلا انصراف', 'No check-out'],
  minutes: ['د', 'm'],
  in_example: ['8:00 ص', '8:00 AM'],
  out_example: ['5:00 م', '5:00 PM'],
  month: ['الشهر', 'Month'],
  save: ['حفظ', 'Save'],

  save_again: ['احفظ اليوم من جديد ليُحتسب:', 'Save the day again to count:'],

  own: [
    'أيامك يسجلها زميل أو تسجيل حضورك، لا أنت.',
    'Your own days are recorded by a colleague or by your check-in, not by you.',
  ],
  locked: [
    'هذه الأيام معتمدة في الرواتب؛ لا يمكن تعديلها.',
    'These days are approved in payroll and cannot be changed.',
  ],
  reason_first: ['اكتب سبب تعديل يوم سابق أولًا.', 'Write a reason for editing a past day first.'],
  bad_time: ['أدخل وقتًا صحيحًا مثل 0830.', 'Enter a valid time like 0830.'],
  future_day: [
    'لم يأتِ هذا اليوم بعد؛ لا يُسجَّل فيه حضور ولا غياب.',
    'This day is still to come: nobody is present or absent on it.',
  ],
  changed: [
    'غيّر غيرك ما عُرض لك؛ يظهر الآن كما هو مسجل.',
    'Somebody changed this since it was shown; you see now what stands there.',
  ],
  not_saved: ['لم تُحفظ هذه الأيام:', 'These days were not saved:'],
})

addRefusals(attendanceText, 'future_day')
