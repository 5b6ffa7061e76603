import { type ApprovalBus, onModuleRequestApproved } from '../requests/approvedRequests'

/** Hears of approved requests that accounting carries out. */
export const onFinanceRequestApproved = (
  bus: ApprovalBus,
  options?: Parameters<typeof onModuleRequestApproved>[2],
): (() => void) => onModuleRequestApproved(bus, 'finance', options)
