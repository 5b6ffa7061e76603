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
