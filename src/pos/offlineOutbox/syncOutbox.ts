import type { CashboxMovement, InventoryItem, PosSale, SalesInvoice } from '../../foundation/backend/schema'
import { messageOf } from '../../foundation/forms/saveMessages'
import { textOf } from '../../foundation/text/numbers'
import { changeEntry, type OutboxEntry, readOutbox, removeBooked } from './outbox'
import type { PosCheckoutPayload } from './posInvoice'

/** What `pos_checkout` answers. */
export interface PosCheckoutResult {
  invoice: SalesInvoice
  sale: PosSale
  /** "negative_stock": less than nothing is left; any other: the item's lots didn't cover it. */
  warnings: { kind: string; code: string }[]
  /** The sale was booked before. */
  replayed: boolean
  /** What changed with it in the cash book and in stock. */
  movements: CashboxMovement[]
  items: InventoryItem[]
}

export interface CheckoutError {
  message?: string
  details?: string | null
  code?: string
  status?: number
}

export type CheckoutAnswer = { data: PosCheckoutResult; error?: null } | { data?: null; error: CheckoutError }

/** Brings one sale to the server. */
export type SendSale = (payload: PosCheckoutPayload) => PromiseLike<CheckoutAnswer>

/** The code by which the server refuses a sale. */
export const refusalOf = (error: CheckoutError): string | undefined =>
  /pos_checkout:([a-z_]+)/.exec(error.message ?? '')?.[1]

/** Nobody is signed in any more. What the server then answers says nothing of the sale. */
export const isSignedOut = ({ code, status }: CheckoutError): boolean =>
  status === 401 || /^PGRST30\d$/.test(code ?? '')

/** The service lost its database, or two sales stood in each other's way. */
const PASSING = /^(PGRST00[0-3]|40P01|40001)$/
const LASTING = /^(P\d{4}|PGRST|42|23|22|28|40)/
const NETWORK = /failed to fetch|networkerror|load failed|network request failed|timeout|timed out|aborted|fetch/i

/** The whole shift is brought in by somebody else. */
const OF_OTHERS = /^(other_cashier|shift_long_closed)$/

/** Whether a failure has nothing to do with the sale, which is worth sending again later. */
export function isTransientError(error: CheckoutError | null | undefined): boolean {
  if (!error) return false
  const text = error.message || error.details || ''
  const code = textOf(error.code)
  const status = error.status ?? 0
  if (text.includes('pos_checkout:')) return false
  if (isSignedOut(error) || PASSING.test(code)) return true
  if (LASTING.test(code)) return false
  return !navigator.onLine || status === 0 || [408, 425, 429].includes(status) || status >= 500 || NETWORK.test(text)
}

/** At half a minute each, ten minutes. */
const MOST_TRIES = 20

/** Whether the server breaks at this very sale, which would hold up all behind it for good. */
const breaksServer = (tries: number, { code = '', status = 0 }: CheckoutError): boolean =>
  tries >= MOST_TRIES && status >= 500 && code !== '' && !PASSING.test(code)

/** Whether nobody is signed in who sells. */
const needsSignIn = (error: CheckoutError): boolean => isSignedOut(error) || error.status === 403

export interface SyncResult {
  /** The sales that are in the books now, with the numbers of their invoices. */
  done: { key: string; provisional_no: string; number: string; replayed: boolean }[]
  /** The rest waits for the network, or for somebody to sign in who may sell here. */
  stopped: boolean
  signedOut: boolean
  /** Whose sales wait until a manager signs in, or they do themselves. */
  waitingFor: string[]
  /** Sales that somebody has to look at. */
  attention: number
  /** How many of them were refused just now. */
  refused: number
  left: number
}

/** Before anything was sent. */
export const nothingSent = (): SyncResult => ({
  done: [],
  stopped: false,
  signedOut: false,
  waitingFor: [],
  attention: 0,
  refused: 0,
  left: 0,
})

/** Sends what waits on this device, in order. Only one page of the browser does it at a time. */
export async function syncOutbox(tenant: string, send: SendSale): Promise<SyncResult> {
  const result = nothingSent()
  const upload = () => sendAll(tenant, send, result)
  if (navigator.locks) {
    await navigator.locks.request(`navo_pos_upload_${tenant}`, { ifAvailable: true }, lock => lock && upload())
  } else {
    await upload()
  }
  result.left = readOutbox(tenant).length
  return result
}

async function sendAll(tenant: string, send: SendSale, result: SyncResult): Promise<void> {
  const shiftsOfOthers = new Set<string>()
  for (const { key, status, tries, payload, provisional_no, shift_id } of readOutbox(tenant)) {
    if (status === 'attention') {
      result.attention++
      continue
    }
    if (shiftsOfOthers.has(shift_id)) continue
    const { data, error } = await answerTo(payload, send)
    if (data) {
      if (await removeBooked(tenant, key)) {
        result.done.push({ key, provisional_no, number: data.invoice.number ?? '', replayed: data.replayed ?? false })
      }
      continue
    }
    const refusal = refusalOf(error) ?? ''
    if (refusal === 'written_off') {
      // It came back by a crash.
      await changeEntry(tenant, key, () => null)
      continue
    }
    if (OF_OTHERS.test(refusal)) {
      shiftsOfOthers.add(shift_id)
      await changeEntry(tenant, key, entry => ({ ...entry, last_error: refusal }))
      result.waitingFor = [...new Set([...result.waitingFor, payload.receipt.cashier])]
      continue
    }
    const signedOut = needsSignIn(error)
    const passes = signedOut || (isTransientError(error) && !breaksServer(tries, error))
    const isThere = await changeEntry(tenant, key, entry => failed(entry, error, passes))
    if (passes) {
      result.stopped = true
      result.signedOut = signedOut
      return
    }
    if (!isThere) continue
    result.attention++
    result.refused++
  }
}

/** An exception is a failure of the network. */
export async function answerTo(payload: PosCheckoutPayload, send: SendSale): Promise<CheckoutAnswer> {
  try {
    return await send(payload)
  } catch (error) {
    return { error: { message: messageOf(error), status: 0 } }
  }
}

const failed = (entry: OutboxEntry, error: CheckoutError, passes: boolean): OutboxEntry => ({
  ...entry,
  status: passes ? 'pending' : 'attention',
  tries: entry.tries + 1,
  last_error: (!passes && refusalOf(error)) || (error.message || 'error').slice(0, 200),
})
