import { isAuthRetryableFetchError } from '@supabase/supabase-js'
import { supabase } from '../../foundation/backend/client'
import type { PosCheckoutPayload } from './posInvoice'
import type { CheckoutAnswer, SendSale } from './syncOutbox'

/** A customer waits no longer: then the sale is kept on the device. */
const CUSTOMER_MS = 8_000
const UPLOAD_MS = 60_000

/** The whole call, because renewing the sign-in takes its time as well without a network. */
const within = (patience: number, call: Promise<CheckoutAnswer>): Promise<CheckoutAnswer> =>
  Promise.race([
    call,
    new Promise<CheckoutAnswer>(resolve => {
      setTimeout(resolve, patience, { error: { message: 'timed out', status: 408 } })
    }),
  ])

async function checkOut(payload: PosCheckoutPayload): Promise<CheckoutAnswer> {
  const { data, error, status } = await supabase.rpc('pos_checkout', { p: payload })
  return error ? { error: { message: error.message, details: error.details, code: error.code, status } } : { data }
}

/** Whether the company's own people are signed in on this device. To others its sales mean nothing. */
export async function isSignedIn(tenant: string): Promise<boolean> {
  const { data, error } = await supabase.auth.getSession()
  if (isAuthRetryableFetchError(error)) throw error
  const user = data.session?.user.id
  if (!user || user === tenant) return Boolean(user)
  const login = await supabase.from('staff_logins').select('company_id').eq('user_id', user).maybeSingle()
  if (login.error) throw login.error
  return login.data?.company_id === tenant
}

/** Sells while the customer waits. */
export const sellNow: SendSale = payload => within(CUSTOMER_MS, checkOut(payload))

/** Brings in what a device of the company has sold without the network. */
export const uploadFor =
  (tenant: string): SendSale =>
  payload =>
    within(
      UPLOAD_MS,
      isSignedIn(tenant).then(isOurs =>
        isOurs ? checkOut(payload) : { error: { message: 'signed out', status: 401 } },
      ),
    )
