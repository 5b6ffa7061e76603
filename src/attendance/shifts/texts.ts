/*
 * Holds the words of the shift screens in pairs, Arabic first and English second. Names in braces,
 * such as {n} or {date}, are filled in later and have to be the same in both languages.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * In without_shift the forms between bars depend on the count, with # standing for the number:
 * Arabic needs five of them, English two. Both texts of scopes_missing end in a space, so that
 * what is joined on to them stands apart.
 */
export const shiftText = moduleTexts({
  shifts: ['الورديات', 'Shifts'],
  on_a_shift: ['موظفون بوردية', 'Employees on a shift'],
  hours: ['{n} س', '{n} h'],
  minutes: ['{n} د', '{n} min'],

  company_default: ['الوردية الأساسية للشركة', 'Company default shift'],
  current: ['الحالية', 'Current'],
  since: ['منذ {date}', 'since {date}'],
  change_default: [
    'لتغييرها اختر وردية جديدة (يبقى السجل السابق).',
    'Pick another shift to change it (history is kept).',
  ],
  no_default: [
    'لم تُحدَّد بعد. اختر وردية مرة واحدة فتُطبَّق على كل الموظفين، ثم خصّص من أراد ورديات مختلفة حسب الفرع أو القسم أو المشروع أو الموظف.',
    'Not set yet. Pick one shift and it applies to everybody; then override per branch, department, project, site or employee.',
  ],
  shift: ['الوردية', 'Shift'],
  apply_to_all: ['تطبيق على الجميع', 'Apply to everyone'],

  without_shift: [
    '{n:موظف واحد|موظفان|# موظفين|# موظفًا|# موظف} بلا وردية اليوم: {names}',
    '{n:# employee has|# employees have} no shift today: {names}',
  ],
  scopes_missing: [
    'لتفعيل الوردية الأساسية للشركة والتعيين حسب القسم والفرع والمشروع والموقع والمناوبات الدورية نفّذ ملف ',
    'To enable the company default shift, assignment by branch/department/project/site and rotating shifts, run ',
  ],
  rotation: ['مناوبة: {name}', 'Rotation: {name}'],
  rest: ['راحة', 'Rest'],
})
