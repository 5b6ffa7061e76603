import type { RequestStep, WorkflowRequest } from '../foundation/backend/schema'
import { oneDecimal } from '../foundation/text/numbers'
import type { RequestDepartment } from './workflow'

/** How long a request was with one of its stages. */
export interface StageTiming {
  index: number
  key: string
  department: RequestDepartment
  startedAt: string | null
  endedAt: string | null
  /** It is there now. */
  waiting: boolean
  hours: number | null
  /** The hours that the stage has. */
  sla: number | null
  late: boolean
  actedBy: string
}

type Timed = Pick<
  WorkflowRequest,
  'id' | 'status' | 'current_stage' | 'stages_snapshot' | 'submitted_at' | 'created_at'
>

const HOUR_MS = 3_600_000

/** Hours from one moment to another, never below 0; null when one of them is missing. */
function hoursBetween(from: string | null, to: string | number | null): number | null {
  const [start, end] = [Date.parse(from ?? ''), typeof to === 'number' ? to : Date.parse(to ?? '')]
  return Number.isNaN(start) || Number.isNaN(end) ? null : Math.max(0, (end - start) / HOUR_MS)
}

/** When each stage of a request began and ended, and whether that took longer than it has. */
export function stageTimings(
  request: Timed,
  steps: Pick<RequestStep, 'request_id' | 'stage_index' | 'acted_at' | 'acted_by_name'>[],
  now = Date.now(),
): StageTiming[] {
  const stepOf = (index: number) =>
    steps.find(({ request_id, stage_index }) => request_id === request.id && stage_index === index)
  return request.stages_snapshot.map(({ key, department, sla_hours: sla = null }, index) => {
    const startedAt = index === 0 ? (request.submitted_at ?? request.created_at) : (stepOf(index - 1)?.acted_at ?? null)
    const endedAt = stepOf(index)?.acted_at ?? null
    const waiting = request.status === 'in_progress' && request.current_stage === index
    const hours = endedAt || waiting ? hoursBetween(startedAt, endedAt ?? now) : null
    return {
      index,
      key,
      department,
      startedAt,
      endedAt,
      waiting,
      sla,
      hours: hours === null ? null : oneDecimal(hours),
      late: sla !== null && hours !== null && hours > sla,
      actedBy: stepOf(index)?.acted_by_name ?? '',
    }
  })
}
