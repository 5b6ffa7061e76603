/** A request that the employee has sent. */
export interface MyRequestRow {
  id: string
  type: string
  status: string
  at: string
  from?: string | null
  to?: string | null
  amount?: number | null
  remarks?: string | null
  /** Who approved it for the department. */
  dept_by?: string | null
  /** Of leave: he has other leave on some of its days. */
  twice?: boolean | null
}

type Tone = 'warning' | 'success' | 'failure' | 'muted'
type Filter = 'all' | 'open' | 'ok' | 'no'

const STATUSES: Record<string, { label: string; tone: Tone; group: Filter }> = {
  pending_dept: { label: 'بانتظار مدير القسم', tone: 'warning', group: 'open' },
  dept_approved: { label: 'بانتظار الاعتماد النهائي', tone: 'warning', group: 'open' },
  approved: { label: 'معتمد', tone: 'success', group: 'ok' },
  final_approved: { label: 'معتمد', tone: 'success', group: 'ok' },
  settled: { label: 'مُنفّذ', tone: 'success', group: 'ok' },
  rejected: { label: 'مرفوض', tone: 'failure', group: 'no' },
  cancelled: { label: 'ملغى', tone: 'muted', group: 'no' },
}

export const FILTERS: Record<Filter, string> = { all: 'الكل', open: 'قيد المراجعة', ok: 'معتمدة', no: 'مرفوضة' }

export const statusOf = (status: string): { label: string; tone: Tone; group: Filter } =>
  Object.hasOwn(STATUSES, status) ? STATUSES[status] : { label: status, tone: 'muted', group: 'all' }

export const isIn = (filter: Filter, { status }: MyRequestRow): boolean =>
  filter === 'all' || statusOf(status).group === filter

export type Step = 'done' | 'current' | 'failed' | 'ahead'

/** How far a request came: sent, the department's word, the last word. */
export function stepsOf({ status, dept_by }: MyRequestRow): [Step, Step, Step] {
  if (status === 'rejected') return dept_by ? ['done', 'done', 'failed'] : ['done', 'failed', 'ahead']
  if (status === 'pending_dept') return ['done', 'current', 'ahead']
  if (status === 'dept_approved') return ['done', 'done', 'current']
  return statusOf(status).group === 'ok' ? ['done', 'done', 'done'] : ['done', 'ahead', 'ahead']
}
