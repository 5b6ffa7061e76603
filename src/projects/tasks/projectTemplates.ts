/*
 * Holds ready-made plans and turns one into tasks with real dates. A template knows its days just
 * as counts from a start that isn't chosen yet, and its dependencies as places in its own list,
 * since there are no ids before the tasks are made. `templateTasks` adds the start and hands the
 * places on as they are, so the caller has to swap them for ids, making the tasks in list order.
 */
import { addDays } from '../../foundation/text/dates'
import type { Bilingual } from '../../foundation/text/language'

interface TemplateTask {
  ar: string
  en: string
  /** Its first and last day, counted from the start of the plan. */
  days: [from: number, to: number]
  /** The places of the tasks that it waits for. */
  after: number[]
}

/**
 * Takes the waits as trailing numbers, so a task that waits for nothing just leaves them out.
 */
const task = (ar: string, en: string, from: number, to: number, ...after: number[]): TemplateTask => ({
  ar,
  en,
  days: [from, to],
  after,
})

/**
 * A task put in the middle moves the places after it, and the numbers that point there must move
 * too. Each may point only to earlier places. The days aren't worked out from the waits: in the
 * fit-out, MEP starts on day 25 while the civil works before it run to day 34.
 */
export const PROJECT_TEMPLATES = {
  general: {
    ar: 'مشروع عام',
    en: 'General project',
    tasks: [
      task('التخطيط وتحديد النطاق', 'Plan & scope', 0, 4),
      task('التنفيذ', 'Execution', 5, 24, 0),
      task('المراجعة والاختبار', 'Review & test', 25, 29, 1),
      task('التسليم والإغلاق', 'Handover & close', 30, 34, 2),
    ],
  },
  fitout: {
    ar: 'تجهيز / مقاولات',
    en: 'Fit-out / contracting',
    tasks: [
      task('المعاينة والمخططات', 'Survey & drawings', 0, 6),
      task('اعتماد المواد وطلب الشراء', 'Material approval & purchase', 5, 14, 0),
      task('الأعمال المدنية', 'Civil works', 15, 34, 1),
      task('الكهرباء والسباكة', 'MEP', 25, 44, 2),
      task('التشطيبات', 'Finishing', 45, 64, 3),
      task('الفحص والتسليم', 'Inspection & handover', 65, 69, 4),
    ],
  },
  software: {
    ar: 'مشروع برمجي',
    en: 'Software project',
    tasks: [
      task('جمع المتطلبات', 'Requirements', 0, 9),
      task('التصميم', 'Design', 10, 19, 0),
      task('التطوير', 'Development', 20, 49, 1),
      task('الاختبار', 'Testing', 50, 64, 2),
      task('الإطلاق والتدريب', 'Launch & training', 65, 71, 3),
    ],
  },
  event: {
    ar: 'فعالية / معرض',
    en: 'Event / exhibition',
    tasks: [
      task('التخطيط والميزانية', 'Planning & budget', 0, 6),
      task('التعاقد مع الموردين', 'Vendor contracts', 7, 20, 0),
      task('التسويق والدعوات', 'Marketing & invitations', 14, 34, 0),
      task('التجهيز في الموقع', 'On-site setup', 35, 38, 1, 2),
      task('يوم الفعالية', 'Event day', 39, 40, 3),
      task('التقييم والإقفال', 'Wrap-up', 41, 47, 4),
    ],
  },
} satisfies Record<string, Required<Bilingual> & { tasks: TemplateTask[] }>
export type TemplateKey = keyof typeof PROJECT_TEMPLATES

/** The tasks of a template with their days, from a start on. */
export function templateTasks(key: TemplateKey, start: string, project_id: string) {
  // Without a day chosen there is nothing to count from.
  if (!start) return []
  const dayOf = (days: number) => addDays(days, new Date(start))
  // The key tells tasks apart within one template; two templates both begin with `tpl-0`.
  return PROJECT_TEMPLATES[key].tasks.map(({ ar, en, days: [from, to], after }, place) => ({
    key: `tpl-${place}`,
    project_id,
    ar,
    en,
    after,
    start_date: dayOf(from),
    due_date: dayOf(to),
  }))
}
