import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openDatabase } from '../backend/database'
import { connect, migratedCopy } from '../backend/testing'
import { keysOf } from '../backend/tokens'
import type { PosShift } from '../src/foundation/backend/schema'
import type { SaleItem } from '../src/pos/offlineOutbox/cart'
import type { ReceiptModel } from '../src/pos/offlineOutbox/receipt'
import { Device, randomNumbers, type TillPage, tillScript } from './tillPages'

// Four tills of a shop on a bad day: connections break, pages die, and so does the backend. What customers hold and what
// the books say must agree all the same.

/** At each till until the backend is killed, and then until it is back. */
const CUSTOMERS = [
  [70, 15],
  [65, 15],
  [70, 15],
]
const OPENING_CASH = 100
const STOCK = 100_000

const secret = randomUUID()
const { anonKey } = keysOf(secret)
const login = { email: 'owner@company.test', password: 'correct horse' }
let dataDir: string
let backend: ChildProcess
let url = ''

beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'fire-'))
  await (await openDatabase({ dataDir, copy: await readFile(await migratedCopy()) })).close()
  await startBackend()
})
afterAll(async () => {
  backend?.kill('SIGKILL')
  await rm(dataDir, { recursive: true, force: true })
})

const BACKEND = `
  import { openDatabase } from './backend/database.ts'
  import { createBackend } from './backend/server.ts'
  const [dataDir, secret, port] = process.argv.slice(1)
  const db = await openDatabase({ dataDir })
  console.log((await createBackend({ db, dataDir, secret, port: Number(port), log: console.error })).url)`

/** Runs on the same data and, from the second time on, at the same address. */
async function startBackend(): Promise<void> {
  const code = ['--import', 'tsx', '--input-type=module', '-e', BACKEND]
  const options = [dataDir, secret, url ? new URL(url).port : '0']
  backend = spawn(process.execPath, [...code, ...options], { stdio: ['ignore', 'pipe', 'inherit'] })
  const ended = once(backend, 'close').then(() => Promise.reject(new Error('It ended before it listened')))
  const [output] = await Promise.race([once(backend.stdout!, 'data'), ended])
  url = String(output).trim()
}

async function killBackend(): Promise<void> {
  const ended = backend.exitCode ?? backend.signalCode ?? once(backend, 'close')
  backend.kill('SIGKILL')
  await ended
}

/** What customers were handed. Some get two for one sale: the till can't know whether the first one was printed. */
const receipts: ReceiptModel[] = []

class Cashier {
  private page: TillPage
  private checkOut!: ReturnType<TillPage['till']['createCheckout']>
  private served = 0

  constructor(
    readonly device: Device,
    private readonly tenant: string,
    private readonly shift: PosShift,
    private readonly items: SaleItem[],
  ) {
    this.page = this.openPage()
  }

  private openPage(): TillPage {
    const page = this.device.open()
    this.checkOut = page.till.createCheckout(page.till.sellNow)
    return page
  }

  signIn = () => this.page.till.supabase.auth.signInWithPassword(login)

  /** Serves so many customers, each until he holds a receipt. */
  async serve(customers: number): Promise<void> {
    const { device } = this
    for (const end = this.served + customers; this.served < end; this.served++) {
      device.online = device.random() < 0.9
      const customer = `${this.shift.cashier_name} ${this.served}`
      const order = this.order(customer)
      while (!receipts.some(receipt => receipt.customer === customer)) {
        if (this.page.isDead) {
          this.page = this.openPage()
          await this.whileOpen(this.recover)
        } else {
          await this.whileOpen(page => this.sell(page, order))
        }
      }
      if (device.random() < 0.1) this.whileOpen(this.upload)
    }
  }

  /** Ends with the work or with the page. */
  private whileOpen = (work: (page: TillPage) => Promise<unknown>) => Promise.race([work(this.page), this.page.died])

  private order(customer: string) {
    const { till } = this.page
    const { random } = this.device
    const [first, ...others] = this.items
    let cart = till.addCartLine({ ...till.emptyCart(), customer }, first)
    for (const item of others) if (random() < 0.5) cart = till.addCartLine(cart, item, Math.ceil(random() * 3))
    const { total } = till.cartTotals(cart)
    const card = [0, 1, total][Math.floor(random() * 3)]
    const paid = till.settlePayment({ total, card, cash: card < total ? total : 0 })
    if (!paid.ok) throw new Error(paid.error)
    const cashier = this.shift.cashier_name
    const place = { shift: this.shift, cashier, customers: [], settings: null, numbering: true }
    return { tenant: this.tenant, cart, paid, place, items: this.items }
  }

  private async sell(page: TillPage, order: ReturnType<Cashier['order']>): Promise<void> {
    const outcome = await this.checkOut(order)
    if (page.isDead) return
    if (!('receipt' in outcome)) throw new Error(`Not sold: ${JSON.stringify(outcome)}`)
    receipts.push(outcome.receipt)
  }

  private recover = (page: TillPage) =>
    page.till.recoverOutbox(this.tenant, receipt => void (page.isDead || receipts.push(receipt)))

  /** What the screen does every now and then. */
  private upload = async (page: TillPage) => {
    await this.recover(page)
    await page.till.syncOutbox(this.tenant, page.till.uploadFor(this.tenant))
  }

  /** Brings in all that waits, on a device that works again. Gives how many sales are left. */
  async finish(): Promise<number> {
    this.device.troubles = { cuts: 0, deaths: 0 }
    this.device.online = true
    this.page.kill()
    this.page = this.openPage()
    await this.upload(this.page)
    return this.page.till.readOutbox(this.tenant).length
  }
}

test('whatever breaks, the sale of each receipt is in the books once, and no other is', async () => {
  const owner = connect(url, anonKey)
  const { data } = await owner.auth.signUp(login)
  const goods = Object.entries({ TEA: 4.35, CUP: 19.99, BAG: 110 })
  const { data: items } = await owner
    .from('inventory')
    .insert(goods.map(([code, sale_price]) => ({ code, name: code, sale_price, qty: STOCK })))
    .select()
    .throwOnError()
  const script = await tillScript()
  const shifts: PosShift[] = []
  const cashiers: Cashier[] = []
  for (const [seed, name] of ['Amal', 'Badr', 'Huda', 'Sami'].entries()) {
    const opened = { p_id: randomUUID(), p_cashier: name, p_opening_cash: OPENING_CASH }
    const { data: shift } = await owner.rpc('pos_open_shift', opened).throwOnError()
    const device = new Device(script, { url, anonKey }, randomNumbers(seed))
    const cashier = new Cashier(device, data.user!.id, shift, items)
    await cashier.signIn()
    device.troubles = { cuts: 0.2, deaths: 0.03 }
    shifts.push(shift)
    cashiers.push(cashier)
  }

  const serve = (customers: number) => Promise.all(cashiers.map(cashier => cashier.serve(customers)))
  for (const [before, after] of CUSTOMERS) {
    await serve(before)
    await Promise.all([serve(after), setTimeout(100).then(killBackend)])
    await startBackend()
  }
  // What still waits on the devices belongs to these shifts all the same.
  for (const { id } of shifts) await owner.rpc('pos_close_shift', { p_shift_id: id, p_counted_cash: 0 }).throwOnError()
  expect(await Promise.all(cashiers.map(cashier => cashier.finish()))).toEqual([0, 0, 0, 0])
  await killBackend()

  const db = await openDatabase({ dataDir })
  const { rows: sales } = await db.query<Record<'customer' | 'number' | 'provisional', string> & { total: number }>(
    `select invoice.customer_name as customer, number, invoice.provisional_no as provisional, invoice.total::float as total
     from invoices as invoice left join pos_sales on invoice_id = invoice.id order by number`,
  )
  const { rows: books } = await db.query(
    `select
       (select json_object_agg(code, qty) from inventory) as stock,
       (select json_object_agg(cashier_name, expected_cash) from pos_shifts) as drawers,
       (select json_object_agg(method, amount) from (
          select method, sum(amount) as amount from cashbox group by method) as money) as money,
       (select json_object_agg(account, amount) from (
          select account, sum(debit - credit) as amount from journal_lines group by account) as entries) as accounts`,
  )
  await db.close()

  const handed = [...new Map(receipts.map(receipt => [receipt.customer, receipt])).values()]
  expect(handed).toHaveLength(1000)
  expect(sales.map(sale => sale.customer).sort()).toEqual(handed.map(receipt => receipt.customer).sort())
  expect(sales.map(sale => sale.number)).toEqual(handed.map((_, place) => `INV-${String(place + 1).padStart(6, '0')}`))
  const found = new Map(sales.flatMap(sale => [sale.number, sale.provisional].map(number => [number, sale])))
  for (const { number, customer, totals } of receipts) {
    expect(found.get(number), number).toMatchObject({ customer, total: totals.total })
  }

  const sum = (amount: (receipt: ReceiptModel) => number, of = handed) =>
    Math.round(of.reduce((total, receipt) => total + amount(receipt) * 100, 0)) / 100
  const [cash, bank] = [sum(receipt => receipt.cash), sum(receipt => receipt.card)]
  const pieces = (code: string) => sum(({ lines }) => lines.find(line => line.name === code)?.qty ?? 0)
  const drawer = (cashier: string) =>
    sum(
      receipt => receipt.cash,
      handed.filter(receipt => receipt.cashier === cashier),
    )
  expect(books[0]).toEqual({
    stock: Object.fromEntries(goods.map(([code]) => [code, STOCK - pieces(code)])),
    drawers: Object.fromEntries(shifts.map(({ cashier_name: name }) => [name, OPENING_CASH + drawer(name)])),
    money: { cash, bank },
    accounts: {
      1000: cash,
      1010: bank,
      2100: -sum(({ totals }) => totals.vat),
      4000: -sum(({ totals }) => totals.subtotal),
    },
  })
}, 300_000)
