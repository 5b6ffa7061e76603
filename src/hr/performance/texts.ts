import { moduleTexts } from '../../foundation/text/moduleTexts'

export const performanceText = moduleTexts({
  goals: ['الأهداف النشطة', 'Active goals'],
  attainment: ['متوسط الإنجاز', 'Average attainment'],
  achieved: ['أهداف محققة', 'Achieved'],
  reviews: ['عدد التقييمات', 'Reviews'],
  average: ['متوسط الدرجات', 'Average score'],
  summary: ['ملخص أداء الموظفين', 'Employee performance summary'],
})

export const REVIEW_ISSUES = {
  employee: { ar: 'اختر الموظف', en: 'Choose an employee' },
  period: { ar: 'حدّد الفترة', en: 'Set the period' },
  range: { ar: 'التقييم من 1 إلى 5 (أعداد صحيحة)', en: 'Scores are whole numbers 1–5' },
  empty: { ar: 'قيّم معيارًا واحدًا على الأقل', en: 'Score at least one criterion' },
}
