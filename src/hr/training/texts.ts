import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const trainingText = moduleTexts({
  courses: ['دورات منفّذة هذه السنة', 'Courses completed (year)'],
  participants: ['مشاركات', 'Participants'],
  hours: ['ساعات تدريب', 'Training hours'],
  cost: ['تكلفة التدريب', 'Training cost'],
  nobody_passed: ['لا يوجد ناجحون لإصدار شهادات لهم.', 'No attendee passed — nothing to certify.'],

  nobody_yet: [
    'لم يُسجَّل اجتياز أحد، فلا شهادات. سجّل النتائج أولًا بـ«تعديل»: بعد التأكيد لا تتغيّر.',
    'Nobody is marked as passed, so nobody gets a certificate. Enter the results by “Edit” first: afterwards they stay as they are.',
  ],

  certificate: ['شهادة حضور دورة تدريبية', 'Training certificate'],
  certifies: ['تشهد', 'This certifies that'],
  that_employee: ['بأن الموظف', 'employee'],
  completed: ['قد أتمّ بنجاح الدورة التدريبية', 'has successfully completed the training course'],
  hours_count: ['{n:ساعة واحدة|ساعتان|# ساعات|# ساعة}', '{n:# hour|# hours}'],
  officer: ['مسؤول التدريب', 'Training officer'],
  manager: ['المدير', 'Manager'],

  course_empty: ['لا يوجد مشاركون في الدورة', 'Nobody takes part in this course'],
})
addRefusals(trainingText, 'course_empty')

export const COURSE_ISSUES = {
  title: { ar: 'أدخل اسم الدورة', en: 'Enter the course name' },
  start: { ar: 'حدّد تاريخ البدء', en: 'Set a start date' },
  dates: { ar: 'تاريخ النهاية قبل البداية', en: 'End is before start' },
  hours: { ar: 'أدخل عدد الساعات', en: 'Enter the hours' },
  cost: { ar: 'التكلفة غير صحيحة', en: 'Invalid cost' },
}
