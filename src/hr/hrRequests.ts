import { type ApprovalBus, onModuleRequestApproved } from '../requests/approvedRequests'

/** Hears of approved requests that human resources carry out. Pay and leave follow from the requests themselves. */
export const onHrRequestApproved = (
  bus: ApprovalBus,
  options?: Parameters<typeof onModuleRequestApproved>[2],
): (() => void) => onModuleRequestApproved(bus, 'hr', options)
