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
  /** Which department decides on it first: mostly not the employee’s own. */
  department?: string | null
  /** Who approved it for the department. */
  dept_by?: string | null
  /** Of leave: he has other leave on some of its days. */
  twice?: boolean | null
  /** What it says. */
  title?: string | null
  /** Of one of the workflow, what the company calls its type. */
  name?: string | null
  maintenance_kind?: string | null
  /** Who decides on it, one after the other. */
  stages?: { key: string; department: string; state: Step }[] | null
}

type Tone = 'warning' | 'success' | 'failure' | 'muted'
type Filter = 'all' | 'open' | 'ok' | 'no'

const STATUSES: Record<string, { label: string; tone: Tone; group: Filter }> = {
  pending_dept: { label: 'بانتظار مدير القسم', tone: 'warning', group: 'open' },
  dept_approved: { label: 'بانتظار الاعتماد النهائي', tone: 'warning', group: 'open' },
  in_progress: { label: 'قيد الاعتماد', tone: 'warning', group: 'open' },
  approved: { label: 'معتمد', tone: 'success', group: 'ok' },
  final_approved: { label: 'معتمد', tone: 'success', group: 'ok' },
  settled: { label: 'مُنفّذ', tone: 'success', group: 'ok' },
  rejected: { label: 'مرفوض', tone: 'failure', group: 'no' },
  cancelled: { label: 'ملغى', tone: 'muted', group: 'no' },
}

export const FILTERS: Record<Filter, string> = { all: 'الكل', open: 'قيد المراجعة', ok: 'معتمدة', no: 'مرفوضة' }

export const statusOf = (status: string): { label: string; tone: Tone; group: Filter } =>
  Object.hasOwn(STATUSES, status) ? STATUSES[status] : { label: status, tone: 'muted', group: 'all' }

/** Where a request stands, or on whose desk it lies. */
export const standOf = ({ status, department }: MyRequestRow): string =>
  status === 'pending_dept' && department && Object.hasOwn(DECIDERS, department)
    ? `بانتظار ${DECIDERS[department]}`
    : statusOf(status).label

export const isIn = (filter: Filter, { status }: MyRequestRow): boolean =>
  filter === 'all' || statusOf(status).group === filter

export type Step = 'done' | 'current' | 'failed' | 'ahead'

const DECIDERS: Record<string, string> = {
  hr: 'الموارد البشرية',
  warehouse: 'المستودعات',
  finance: 'المالية',
  owner: 'المدير العام',
}

/** How far a request came: sent, then whoever decides on it. */
export function stepsOf(row: MyRequestRow): { key: string; name: string; step: Step }[] {
  const [department, last] = departmentalSteps(row)
  return [
    { key: 'sent', name: 'أُرسل', step: 'done' },
    ...(row.stages?.map(({ key, department, state }) => ({ key, name: DECIDERS[department], step: state })) ?? [
      { key: 'department', name: DECIDERS[row.department ?? ''] ?? 'مدير القسم', step: department },
      { key: 'last', name: 'الاعتماد', step: last },
    ]),
  ]
}

function departmentalSteps({ status, dept_by }: MyRequestRow): [Step, Step] {
  if (status === 'rejected') return dept_by ? ['done', 'failed'] : ['failed', 'ahead']
  if (status === 'pending_dept') return ['current', 'ahead']
  if (status === 'dept_approved') return ['done', 'current']
  return statusOf(status).group === 'ok' ? ['done', 'done'] : ['ahead', 'ahead']
}
