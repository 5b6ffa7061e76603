import { readLocalJson, recall, remember, writeLocalJson } from '../../foundation/remember'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { num } from '../../foundation/text/numbers'
import { oldestFirst } from '../../foundation/text/order'
import { uid } from '../../foundation/text/uid'
import type { PosCart, SaleItem } from './cart'
import { deviceStore } from './deviceStore'
import { leftToSell, type StockShortfall, stockShortfall } from './items'
import type { PosCheckoutPayload } from './posInvoice'
import type { ReceiptModel } from './receipt'

/** A sale as it is sent later. */
export interface KeptPayload extends PosCheckoutPayload {
  offline: true
  device_id: string
  offline_at: string
  provisional_no: string
}

/** A sale that waits on this device. */
export interface OutboxEntry {
  /** The payload's own. */
  key: string
  queued_at: string
  /** On the receipt, until the invoice has its number. */
  provisional_no: string
  /** "attention": the server refused it, so somebody has to look at it. */
  status: 'pending' | 'attention'
  /** How often sending it failed. */
  tries: number
  /** The code of the refusal, else the message. */
  last_error: string
  shift_id: string
  total: number
  payload: KeptPayload
}

const outboxKey = (tenant: string) => `navo_pos_outbox_${tenant || 'x'}`
const counterKey = (tenant: string) => `navo_pos_offseq_${tenant || 'x'}`
const DEVICE_KEY = 'navo_pos_device_id'

/** Each sale also stands alone in the store that outlives a power cut, out of reach of the other changes. */
const keptPrefix = (tenant: string) => `sale:${tenant || 'x'}:`
const sendingPrefix = (tenant: string) => `sending:${tenant || 'x'}:`

/** The name of this browser on provisional receipts. */
export function posDeviceId(): string {
  const known = readLocalJson<unknown>(DEVICE_KEY, null)
  if (typeof known === 'string' && known) return known
  const made = `D${uid().replace(/\W/g, '').slice(0, 6).toUpperCase()}`
  writeLocalJson(DEVICE_KEY, made)
  return made
}

/** The number of a sale that the server hasn't seen. */
export function nextProvisionalNumber(tenant: string): string {
  const begin = `OFF-${posDeviceId()}-`
  // After a power cut the counter may stand where it stood a minute earlier.
  const waiting = readOutbox(tenant).map(({ provisional_no }) =>
    provisional_no.startsWith(begin) ? num(provisional_no.slice(begin.length)) : 0,
  )
  const count = Math.max(num(readLocalJson(counterKey(tenant), 0)), ...waiting) + 1
  writeLocalJson(counterKey(tenant), count)
  return begin + String(count).padStart(4, '0')
}

/** What was read last. Screens ask at every keystroke, and a day without a network is a long text. */
let lastRead: { key: string; text: string | null; entries: readonly OutboxEntry[] } | undefined

/** The sales that wait on this device, the oldest first. */
export function readOutbox(tenant: string): readonly OutboxEntry[] {
  const key = outboxKey(tenant)
  const text = recall(key)
  if (lastRead?.key !== key || lastRead.text !== text) {
    const stored = readLocalJson<unknown>(key, null)
    lastRead = { key, text, entries: Array.isArray(stored) ? stored : [] }
  }
  return lastRead.entries
}

/** False when the browser has no room left, or keeps nothing. */
function writeOutbox(tenant: string, entries: readonly OutboxEntry[]): boolean {
  const text = JSON.stringify(entries)
  remember(outboxKey(tenant), text)
  return recall(outboxKey(tenant)) === text
}

/**
 * One page of the browser after the other. Even so a page may not see yet what another has just written, and write over it:
 * what is lost by that comes back from the other store. Where there are no locks, each change is made within one task.
 */
const inTurn = <Result>(tenant: string, work: () => Promise<Result>): Promise<Result> =>
  navigator.locks ? navigator.locks.request(outboxKey(tenant), work) : work()

let askedForRoom = false
/** Else a browser that is short of room may clear all that a site keeps. Some ask the user, so nobody waits for it. */
function askForRoom(): void {
  if (askedForRoom) return
  askedForRoom = true
  navigator.storage?.persist?.().catch(() => {})
}

/** Keeps a sale on this device. False when it couldn't be stored: then no goods may be handed over. */
export function enqueueSale(tenant: string, payload: PosCheckoutPayload, provisionalNo: string): Promise<boolean> {
  // Its invoice bears the time of the receipt that the customer takes along.
  const at = payload.receipt.timestamp
  askForRoom()
  return inTurn(tenant, async () => {
    const entries = readOutbox(tenant)
    if (entries.some(entry => entry.key === payload.idem_key)) return true
    const kept = {
      offline: true,
      device_id: posDeviceId(),
      offline_at: at,
      provisional_no: provisionalNo,
    } as const
    const entry: OutboxEntry = {
      key: payload.idem_key,
      queued_at: at,
      provisional_no: provisionalNo,
      status: 'pending',
      tries: 0,
      last_error: '',
      shift_id: payload.shift_id,
      total: num(payload.invoice.total),
      payload: { ...payload, ...kept },
    }
    if (!writeOutbox(tenant, [...entries, entry])) return false
    try {
      await deviceStore.put(keptPrefix(tenant) + entry.key, entry)
      return true
    } catch {
      writeOutbox(
        tenant,
        readOutbox(tenant).filter(({ key }) => key !== entry.key),
      )
      return false
    }
  })
}

/** Keeps a sale under a number of this device. Gives the receipt for its customer; null when it couldn't be stored. */
export async function keepSale(tenant: string, payload: PosCheckoutPayload): Promise<ReceiptModel | null> {
  // A page that died since may have kept it, and goes by that number from then on.
  const known = readOutbox(tenant).find(({ key }) => key === payload.idem_key)
  const number = known?.provisional_no ?? nextProvisionalNumber(tenant)
  const isKept = await enqueueSale(tenant, payload, number)
  return isKept ? { ...payload.receipt, number, provisional: true } : null
}

/** Changes a waiting sale, or takes it away by null. False when another page took it away before. */
export function changeEntry(
  tenant: string,
  key: string,
  change: (entry: OutboxEntry) => OutboxEntry | null,
): Promise<boolean> {
  return inTurn(tenant, async () => {
    const entries = readOutbox(tenant)
    const place = entries.findIndex(entry => entry.key === key)
    if (place < 0) return false
    const changed = change(entries[place])
    writeOutbox(tenant, entries.toSpliced(place, 1, ...(changed ? [changed] : [])))
    const keptKey = keptPrefix(tenant) + key
    // A sale that comes back because this failed is sent again, which books nothing more.
    await (changed ? deviceStore.put(keptKey, changed) : deviceStore.remove(keptKey)).catch(() => {})
    return true
  })
}

interface BookedSince {
  /** When the copy of the items was saved that this device sells from. */
  copy: string
  /** What it has sold and brought in that the copy still counts as there, by item code, and when it was brought in. */
  sales: { at: number; sold: Record<string, number> }[]
}

const bookedKey = (tenant: string) => `navo_pos_booked_${tenant || 'x'}`
const bookedSince = (tenant: string): BookedSince => {
  const { copy = '', sales = [] } = readLocalJson<Partial<BookedSince>>(bookedKey(tenant), {})
  return { copy, sales }
}

/** Which copy of the items this device sells from. */
export const savedCopy = (tenant: string): string => bookedSince(tenant).copy

/** A new copy knows of what was booked before its items were read. */
export function startCopy(tenant: string, copy: string, readAt: number): void {
  const sales = bookedSince(tenant).sales.filter(({ at }) => at >= readAt)
  writeLocalJson(bookedKey(tenant), { copy, sales })
}

/** Whether something was sold here or brought in since a moment. What is read meanwhile may be without it already. */
export const hasSoldSince = (tenant: string, moment: number): boolean =>
  readOutbox(tenant).some(({ queued_at }) => Date.parse(queued_at) >= moment) ||
  bookedSince(tenant).sales.some(({ at }) => at >= moment)

/** Whether sales that are in the books come off the copy here. */
export const hasBooked = (tenant: string): boolean => bookedSince(tenant).sales.length > 0

/** Takes a sale away that is in the books now. Its goods stay sold here. False when another page took it away before. */
export function removeBooked(tenant: string, key: string): Promise<boolean> {
  return changeEntry(tenant, key, ({ payload }) => {
    const { copy, sales } = bookedSince(tenant)
    const sale = { at: Date.now(), sold: Object.fromEntries(qtyByItem([payload])) }
    writeLocalJson(bookedKey(tenant), { copy, sales: [...sales, sale] })
    return null
  })
}

/**
 * Remembers a sale while it is sent, so that a page that dies before the answer leaves it behind. `send` ends with
 * whatever follows from the answer.
 */
export function whileSending<Result>(
  tenant: string,
  payload: PosCheckoutPayload,
  send: () => Promise<Result>,
): Promise<Result> {
  // Only a lock tells other pages whether this one still lives.
  if (!navigator.locks) return send()
  const place = sendingPrefix(tenant) + payload.idem_key
  return new Promise((resolve, reject) => {
    navigator.locks.request(place, async () => {
      await deviceStore.put(place, payload, 'relaxed').catch(() => {})
      await send().then(resolve, reject)
      await deviceStore.remove(place).catch(() => {})
    })
  })
}

/**
 * Brings back what a crash or a power cut took from the outbox. Sales whose page died while they were sent wait there too
 * from now on. Their customers have yet to get a receipt: `give` takes it, and this device owes it until then.
 */
export async function recoverOutbox(tenant: string, give: (receipt: ReceiptModel) => void): Promise<void> {
  await inTurn(tenant, async () => {
    const kept = await deviceStore.list<OutboxEntry>(keptPrefix(tenant)).catch(() => [])
    const entries = readOutbox(tenant)
    const known = new Set(entries.map(entry => entry.key))
    const lost = kept.filter(entry => !known.has(entry.key))
    if (lost.length === 0) return
    writeOutbox(
      tenant,
      [...entries, ...lost].sort((a, b) => oldestFirst(a.queued_at, b.queued_at)),
    )
  })

  const interrupted = await deviceStore.list<PosCheckoutPayload>(sendingPrefix(tenant)).catch(() => [])
  for (const payload of interrupted) {
    const place = sendingPrefix(tenant) + payload.idem_key
    await navigator.locks?.request(place, { ifAvailable: true }, async lock => {
      if (!lock) return
      const receipt = await keepSale(tenant, payload)
      if (!receipt) return
      give(receipt)
      await deviceStore.remove(place).catch(() => {})
    })
  }
}

export interface OutboxSummary {
  count: number
  pending: number
  attention: number
  total: number
}

/** Of all sales that wait on this device, or of one shift's. */
export function outboxSummary(tenant: string, shiftId?: string): OutboxSummary {
  const entries = readOutbox(tenant).filter(entry => !shiftId || entry.shift_id === shiftId)
  const attention = entries.filter(entry => entry.status === 'attention').length
  return {
    count: entries.length,
    pending: entries.length - attention,
    attention,
    total: fromHalalas(entries.reduce((total, entry) => total + toHalalas(entry.total), 0)),
  }
}

function qtyByItem(sales: readonly PosCheckoutPayload[]): Map<string, number> {
  const sold = new Map<string, number>()
  for (const { item_code, qty } of sales.flatMap(({ invoice }) => invoice.items)) {
    sold.set(item_code, (sold.get(item_code) ?? 0) + num(qty))
  }
  return sold
}

/** How much of each item code waits on this device. */
export const outboxQtyByItem = (tenant: string): Map<string, number> =>
  qtyByItem(readOutbox(tenant).map(({ payload }) => payload))

/** How much of each item code this device has sold that its copy of the items still counts as there. */
export function soldSinceCopy(tenant: string): Map<string, number> {
  const sold = outboxQtyByItem(tenant)
  for (const [code, qty] of bookedSince(tenant).sales.flatMap(sale => Object.entries(sale.sold))) {
    sold.set(code, (sold.get(code) ?? 0) + num(qty))
  }
  return sold
}

/** What the cart holds more of than this device knows to be there, less what it has sold since. */
export function offlineStockShortfall(tenant: string, cart: PosCart, items: readonly SaleItem[]): StockShortfall[] {
  const sold = outboxQtyByItem(tenant)
  const left = items
    .filter(({ code }) => code !== null && cart.lines.some(line => line.item_code === code))
    .map(item => ({ ...item, qty: leftToSell(item, sold.get(item.code ?? '') ?? 0) }))
  return stockShortfall(cart, left)
}
