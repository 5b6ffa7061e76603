import type { Lang } from '../foundation/text/language'
import { route } from '../foundation/text/ltr'
import { REQUEST_STATUSES } from './requestStatuses'
import { departmentLabel } from './texts'
import { MODULE_DEPARTMENT, type TargetModule } from './workflow'

/** What the server says of a request that was approved. */
export interface ApprovedRequest {
  target_module: string
  number: string
  type_code: string
  amount: number | null
  requester_name: string
}

/** As much of the page's event bus as a listener needs. */
export interface ApprovalBus {
  /** Gives the function that removes the handler. An event can come without its request. */
  on: (event: 'request.approved', handler: (request?: ApprovedRequest | null) => unknown) => () => void
}

type Notice = Omit<ApprovedRequest, 'target_module'> & { module: string }

/** Hears of approved requests that a module carries out; others are left to their own modules. */
export const onModuleRequestApproved = (
  bus: ApprovalBus,
  module: string,
  { notify }: { notify?: (notice: Notice) => void } = {},
) =>
  bus.on('request.approved', request => {
    if (request?.target_module !== module) return false
    const { number, type_code, amount, requester_name } = request
    notify?.({ module, number, type_code, amount, requester_name })
    return true
  })

const NAMED = 3

/** Which requests were approved, department by department. One message tells of all, since a next one takes its place. */
export function approvedText(numbersByModule: ReadonlyMap<string, string[]>, lang: Lang): string {
  const departments = [...numbersByModule].map(([module, numbers]) => {
    const others = numbers.length > NAMED ? ` +${numbers.length - NAMED}` : ''
    const department = MODULE_DEPARTMENT[module as TargetModule] ?? module
    return route([numbers.slice(0, NAMED).join(', ') + others, departmentLabel(lang, department)], lang)
  })
  return `${REQUEST_STATUSES.approved[lang]}: ${departments.join(' · ')}`
}
