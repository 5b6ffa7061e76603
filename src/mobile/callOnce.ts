import { callMobileApi, type MobileReply } from './callMobileApi'

/**
 * Runs an action that must not happen twice: what is sent again after a lost answer is known by its id. The same words can
 * also be said anew, so whoever writes them says which it is.
 */
export const callOnce = <Reply = object>(action: string, params: object, id: string): Promise<MobileReply<Reply>> =>
  callMobileApi<Reply>(action, { ...params, id })
