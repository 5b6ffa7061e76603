import { randomUUID } from 'node:crypto'
import { asCaller, type Caller, type Database } from '../../../backend/database'
import type { PosShift } from '../../../src/foundation/backend/schema'
import { addCartLine, cartTotals, emptyCart, type SaleItem, settlePayment } from '../../../src/pos/offlineOutbox/cart'
import { buildSale } from '../../../src/pos/offlineOutbox/posInvoice'
import { advanceClock, setClock, today } from './clock'

export const ITEMS = 50_000
export const CUSTOMERS = 20_000
const SUPPLIERS = 500

export const customerName = (n: number) => `شركة العميل رقم ${n % CUSTOMERS}`
const supplierName = (n: number) => `مؤسسة المورد رقم ${n % SUPPLIERS}`

/** What the company has from its first day on. All years share these rows, which their plain ids tell. */
export const registers = ({ items, customers }: { items: number; customers: number }) => `
  insert into branches (id, name) values ('main', 'الفرع الرئيسي');
  insert into warehouses (id, code, name) values ('main', 'WH-1', 'المستودع الرئيسي'), ('north', 'WH-2', 'مستودع الشمال');
  insert into bank_accounts (id, bank_name) values ('snb', 'SNB');
  insert into pos_registers (id, branch_id, name) values ('till', 'main', 'الصندوق');
  insert into inventory (id, code, name, barcode, qty, sale_price, cost_price, asset_category)
  select 'item' || n, 'SKU-' || n, (array['قهوة عربية', 'Printer paper', 'شاي أخضر'])[1 + n % 3] || ' ' || n,
    6280000000000 + n, 100000, 1 + n % 90 + 0.95, 1 + n % 50, 'Category ' || n % 30
  from generate_series(1, ${items}) as n;
  insert into customers (id, name, phone) select 'customer' || n, 'شركة العميل رقم ' || n, '05' || 10000000 + n
  from generate_series(0, ${customers - 1}) as n;
  insert into suppliers (id, name) select 'supplier' || n, 'مؤسسة المورد رقم ' || n
  from generate_series(0, ${SUPPLIERS - 1}) as n`

/** What there is to work with on a day. */
interface Desk {
  /** What the owner writes by a screen, without a procedure. */
  query<Row>(sql: string, values?: unknown[]): Promise<Row[]>
  /** Calls a procedure as the owner. */
  call<Answer>(procedure: string, ...values: unknown[]): Promise<Answer>
  /** Some different numbers, from which documents follow. Each takes a few minutes. */
  tasks(count: number): Generator<number>
  itemOf(n: number): SaleItem
  /** One to nine lines of a document. */
  linesOf(
    n: number,
  ): { id: string; item_code: string | null; description: string; qty: number; unit_price: number; tax_rate: number }[]
  inDays(days: number, work: () => Promise<unknown>): void
}

interface Posted {
  document: { total: number }
}

/** What every day brings. Later modules add their work here; the years before copy it. */
const DAILY_WORK = [plan, sellAtTheTill, sellOnInvoice, sellInInstalments, orderAndOffer, buy, spend, advertise]

async function plan({ query, tasks }: Desk) {
  for (const n of tasks(2)) {
    // Of items that aren't sold meanwhile, whose price the till would have to read again.
    await query('update inventory set sale_price = sale_price + 0.05 where id = $1', [`item${40_000 + (n % 10_000)}`])
  }
  if (!today().endsWith('-01')) return
  await query(
    `insert into sales_targets (period, owner_name, target_amount, commission_pct)
     select $1, 'موظف رقم ' || n, 50000, 2 from generate_series(1, 12) as n`,
    [today().slice(0, 7)],
  )
}

async function sellAtTheTill({ call, tasks, itemOf }: Desk) {
  const shift = await call<PosShift>('pos_open_shift', randomUUID(), 'Sami', 500, 'till')
  const place = { cashier: 'Sami', register: { id: 'till', branch_id: 'main' }, customers: [], settings: null }
  for (const n of tasks(29)) {
    let cart = emptyCart()
    for (let line = 0; line <= n % 9; line++) cart = addCartLine(cart, itemOf(n + line * 31), 1 + (line % 3))
    const { total } = cartTotals(cart)
    const paid = settlePayment(n % 3 ? { total, cash: total, card: 0 } : { total, cash: 0, card: total })
    if (!paid.ok) throw new Error(paid.error)
    await call('pos_checkout', buildSale(cart, paid, { ...place, shift, numbering: true }, randomUUID()))
  }
  await call('pos_close_shift', shift.id, 500)
}

async function sellOnInvoice({ call, tasks, linesOf, inDays }: Desk) {
  for (const n of tasks(26)) {
    const [id, customer_name, payment_method] = [
      randomUUID(),
      customerName(n * 37),
      ['credit', 'bank', 'credit', 'cash'][n % 4],
    ]
    const { document } = await call<Posted>('post_invoice', {
      id,
      date: today(),
      customer_name,
      payment_method,
      items: linesOf(n),
      customer_tax_number: n % 2 ? '300000000000003' : '',
      discount_type: 'percent',
      discount_value: n % 5,
      salesperson: `موظف رقم ${1 + (n % 12)}`,
    })
    if (payment_method === 'credit' && n % 20) {
      const collect = () =>
        call('record_customer_payment', randomUUID(), customer_name, document.total, 'bank', today())
      inDays(10 + (n % 15), collect)
    }
    if (n % 12 === 0) {
      const note = { id: randomUUID(), invoice_id: id, type: 'credit', date: today(), reason: 'Returned' }
      await call('post_invoice_note', { ...note, items: [{ id: '0', qty: 1 }] })
    }
  }
}

async function sellInInstalments({ call, query, tasks, inDays }: Desk) {
  for (const n of tasks(3)) {
    const id = randomUUID()
    const plan = { id, customer_name: customerName(n), total: 600, count: 6, frequency: 'monthly', first_due: today() }
    await call('create_installment_plan', plan)
    for (let seq = 1; seq <= 6; seq++) {
      inDays(seq * 15, async () => {
        const [due] = await query<{ id: string }>('select id from installments where plan_id = $1 and seq = $2', [
          id,
          seq,
        ])
        await call('collect_installment', randomUUID(), due.id, 100, 100, 'cash')
      })
    }
  }
}

async function orderAndOffer({ call, tasks, linesOf }: Desk) {
  for (const n of tasks(4)) {
    const id = randomUUID()
    await call('save_sales_order', { id, customer_name: customerName(n), lines: linesOf(n) })
    await call('decide_sales_order', id, true)
    await call('deliver_order', {
      id: randomUUID(),
      order_id: id,
      lines: linesOf(n).map(line => ({ id: line.id, qty: 1 })),
    })
    const lines = linesOf(n).map(({ description, qty, unit_price }) => ({ description, qty, price: unit_price }))
    const customer_id = `customer${n % CUSTOMERS}`
    await call('save_quote', { id: randomUUID(), kind: 'quote', date: today(), customer_id, lines })
    await call('save_purchase_order', {
      id: randomUUID(),
      date: today(),
      supplier_name: supplierName(n),
      items: linesOf(n),
    })
  }
}

async function buy({ call, tasks, linesOf, inDays }: Desk) {
  for (const n of tasks(5)) {
    const [id, supplier_name, payment_method] = [randomUUID(), supplierName(n), n % 2 ? 'credit' : 'bank']
    const items = linesOf(n).map(line => ({ ...line, qty: 50 }))
    const freight_cost = n % 3 ? 0 : 50
    const bill = { id, date: today(), supplier_name, payment_method, items, freight_cost }
    const { document } = await call<Posted>('post_purchase', bill)
    if (payment_method === 'credit') {
      const payment = { id: randomUUID(), supplier_name, purchase_id: id, method: 'bank', amount: document.total }
      inDays(15, () => call('pay_supplier', { ...payment, date: today() }))
    }
  }
}

async function spend({ call, tasks }: Desk) {
  for (const n of tasks(6)) {
    const expense = { id: randomUUID(), date: today(), description: `مصروف رقم ${n}`, category: `Category ${n % 30}` }
    await call('post_expense', { ...expense, amount: 100, vat_rate: 15, vat_amount: 15, method: 'bank', paid: true })
  }
  for (const n of tasks(4)) {
    const party =
      n % 2
        ? { party_type: 'customer', party_name: customerName(n) }
        : { party_type: 'supplier', party_name: supplierName(n) }
    const voucher = { id: randomUUID(), kind: n % 2 ? 'receipt' : 'payment', date: today(), amount: 100 + (n % 900) }
    await call('issue_voucher', { ...voucher, ...party, method: 'cash', purpose: 'Deposit' })
  }
}

async function advertise({ call, query, tasks }: Desk) {
  for (const n of tasks(1)) {
    const campaign = randomUUID()
    await query("insert into marketing_campaigns (id, name, channel) values ($1, $2, 'sms')", [
      campaign,
      `حملة رقم ${n}`,
    ])
    await query(
      'insert into crm_leads (id, name, campaign_id) select gen_random_uuid()::text, $1 || n, $2 from generate_series(1, 5) as n',
      ['عميل محتمل ', campaign],
    )
    const request = randomUUID()
    await query(
      `insert into marketing_spend_requests (id, campaign_id, amount, spend_date, funding) values ($1, $2, 100, $3, 'direct')`,
      [request, campaign, today()],
    )
    await call('mkt_decide_request', request, 'approve')
  }
}

/** Has the company work for so many days until yesterday, by its own procedures. The clock goes along. */
export async function workForDays(
  db: Database,
  owner: Caller,
  days: number,
  afterWeek?: () => Promise<void>,
): Promise<void> {
  const query = async <Row>(sql: string, values?: unknown[]) =>
    (await asCaller(db, owner, tx => tx.query<Row>(sql, values))).rows
  const items = await query<SaleItem>('select *, qty::float, sale_price::float from inventory order by id limit 10000')
  const later = new Map<number, (() => Promise<unknown>)[]>()
  let task = 0
  let day = 0

  const desk: Desk = {
    query,
    async call<Answer>(procedure: string, ...values: unknown[]) {
      const sql = `select to_jsonb(${procedure}(${values.map((_, at) => `$${at + 1}`)})) as answer`
      return (await query<{ answer: Answer }>(sql, values))[0].answer
    },
    *tasks(count) {
      for (let at = 0; at < count; at++) {
        advanceClock(5)
        yield task++
      }
    },
    itemOf: n => items[(n * 7919) % items.length],
    linesOf: n =>
      Array.from({ length: 1 + (n % 9) }, (_, place) => {
        const { code, name, sale_price } = desk.itemOf(n + place * 31)
        const unit_price = Number(sale_price)
        return { id: `${place}`, item_code: code, description: name, qty: 1 + (n % 4), unit_price, tax_rate: 15 }
      }),
    inDays: (days, work) => later.set(day + days, [...(later.get(day + days) ?? []), work]),
  }
  for (; day < days; day++) {
    setClock(days - day)
    for (const work of later.get(day) ?? []) await work()
    for (const work of DAILY_WORK) await work(desk)
    if (day % 7 === 0) await afterWeek?.()
  }
}
