import { type ApprovalBus, onModuleRequestApproved } from '../requests/approvedRequests'

/** Hears of approved requests that the warehouse carries out, by hand: nothing is moved here. */
export const onInventoryRequestApproved = (
  bus: ApprovalBus,
  options?: Parameters<typeof onModuleRequestApproved>[2],
): (() => void) => onModuleRequestApproved(bus, 'inventory', options)
