/*
 * Gives tests a company that acts at random, and the queries that judge its books. Tasks draw
 * their choices from the generator of randomNumbers and reach the database as the user, or as the
 * server for some rows that are written directly. They find their material among the rows that
 * earlier tasks stored, and return quietly where there is none. goToMonth moves the month in which
 * later days fall. Afterwards BALANCES sets accounts against sums over documents, and CHECKS puts
 * the reconciliations of the database side by side.
 */
import { randomUUID } from 'node:crypto'
import type { Database } from '../backend/database'
import { todayISO } from '../src/foundation/text/dates'
import { serverOf, type User } from './callers'
import { openShelf } from './tests/ecommerce/onlineOrders'

/** Numbers that look random and are the same for the same seed. */
export function randomNumbers(seed: number) {
  // A seed of 0 would give 0 for ever, since the state is only multiplied; callers have to pass
  // more.
  let state = seed
  return (limit: number) => {
    // The product stays far below 2^53, so a number holds it exactly. Seed 17 leads to the state
    // 820607, which a limit of 28 turns into 11. The limit has to be at least 1: a remainder by 0
    // is NaN.
    state = (state * 48271) % 2147483647
    return state % limit
  }
}

/** Categories whose money pays what is owed first. */
const PAY_DEBTS = ['Salaries & Wages', 'Social insurance (GOSI)', 'End-of-service pay', 'Accounts Payable', 'VAT due']

/** What a company does in a month of 2025, each task with whatever is there to do it with. */
export function tasksOf(db: Database, user: User, random: (limit: number) => number) {
  const server = serverOf(db, user)
  let month = 1
  // Days end at 28, which February has too. In month 2 a draw of 4 gives 2025-02-05.
  const day = () => `2025-${`${month}`.padStart(2, '0')}-${`${1 + random(28)}`.padStart(2, '0')}`
  const amount = () => (1 + random(500_000)) / 100
  // All choices are worked out before one is taken: one(0, amount()) uses up a number for the
  // amount even if it returns 0. A choice that is listed twice comes up twice as often, as 15 does
  // among the tax rates.
  const one = <Choice>(...choices: Choice[]) => choices[random(choices.length)]
  const method = () => one('cash', 'bank')

  const call = (procedure: string, ...values: unknown[]) =>
    user.query(`select ${procedure}(${values.map((_, at) => `$${at + 1}`)})`, values)
  // Names of tables and columns go into the statement as text, values as parameters. Keys and
  // values of a row come in the same order, so $1 belongs to the first column.
  const write = (table: string, row: Record<string, unknown>, by = server) =>
    by.query(
      `insert into ${table} (${Object.keys(row)}) values (${Object.keys(row).map((_, at) => `$${at + 1}`)})`,
      Object.values(row),
    )
  /** Some row of a table; without one there is nothing to do. */
  const some = async (from: string) => {
    // The text may carry a condition, as in "expenses where paid is false". Without the order
    // Postgres could return the rows in any sequence, and the same number would pick another row
    // from run to run.
    const rows = await user.query(`select * from ${from} order by created_at, id`)
    return rows.length ? rows[random(rows.length)] : undefined
  }
  const line = () => ({ id: randomUUID(), qty: 1 + random(9), unit_price: amount(), tax_rate: one(15, 15, 0) })

  // Opened by the first online order and kept for the later ones. Tasks of one tasksOf therefore
  // have to run one after the other: two at once could both find it empty and open it twice.
  let shelf: Awaited<ReturnType<typeof openShelf>> | undefined

  const tasks = {
    /** An order of an online store, with whatever staff do with it. Some steps come too late. */
    sellOnline: async () => {
      shelf ??= await openShelf(db, user)
      const [cup, pot] = [await shelf.offer(amount()), await shelf.offer(amount())]
      const payment = { method: one('card', 'cod', 'bank_transfer') }
      const order = await shelf.receive(
        { [cup.id]: 1 + random(3), [pot.id]: 1 },
        { payment, customer_name: one('Ali', 'Mona') },
      )
      await shelf.steps(['ecom_accept_order', order])
      const { total } = (await shelf.money(order)) as { total: number }
      // The whole total or 37 percent of it, rounded to hundredths: of 200 that is 74. Several
      // parts together can come to more than the total, which the steps below are meant to try.
      const part = () => one(total, Math.round(total * 37) / 100)
      // These are functions so that amounts and ids are drawn anew whenever a step is picked. Each
      // returns its procedure first and then the values that follow the order.
      const steps = [
        () => ['ecom_set_payment', part(), one('card', 'bank_transfer'), 'Gateway', 0, randomUUID()],
        () => ['ecom_set_fulfilment', one('delivered', 'delivered', 'cancelled')],
        () => ['ecom_cod_collected', 'Carrier', one(null, part())],
        () => ['ecom_refund_order', part(), 'Broken', one(true, false), one(true, false)],
      ]
      for (let at = 0; at < 8; at++) {
        if (random(6) === 0) {
          const paid = await some(`ecom_order_payments where order_id = '${order}'`)
          if (paid) await shelf.call('ecom_take_back_payment', [paid.id])
        }
        if (random(6) === 0) {
          const refund = await some(`ecom_refunds where order_id = '${order}'`)
          if (refund) await shelf.call('ecom_take_back_refund', [refund.id, true])
        }
        const [name, ...values] = one(...steps)()
        // A refund has an id of its own, which goes before the order; the other steps begin with
        // the order.
        const id = name === 'ecom_refund_order' ? [randomUUID()] : []
        await shelf.call(name as string, [...id, order, ...values])
      }
    },
    // About one sale in four is in a foreign currency. For the others the spread of false adds no
    // field at all.
    sell: () =>
      call('post_invoice', {
        ...{ id: randomUUID(), date: day(), customer_name: one('Ali', 'Sara'), discount_value: random(2) },
        ...{ items: [line(), line()], payment_method: one('cash', 'bank', 'credit'), discount_type: 'percent' },
        cost_center_id: one(null, 'north'),
        ...(random(4) === 0 && {
          ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.7512 },
          ...{ exchange_rate_date: day(), exchange_rate_source: 'manual' },
        }),
      }),
    // Some were taken back before.
    correctSale: async () => {
      const invoice = await some('invoices')
      if (!invoice) return
      const items = invoice.items as { id: string; qty: number; tax_rate: number }[]
      // A debit note charges a new line at the tax rate of the first item. A credit note names
      // lines by their ids and takes 1 to qty of each: of lines with 4 and 2 pieces, slice(1)
      // leaves the second, for 1 or 2 pieces. What earlier notes credited isn't subtracted here,
      // so a draw can ask for too much.
      const type = one('credit', 'debit')
      await call('post_invoice_note', {
        ...{ id: randomUUID(), invoice_id: invoice.id, type, date: todayISO(), reason: 'Returned' },
        items:
          type === 'debit'
            ? [{ ...line(), tax_rate: items[0].tax_rate }]
            : items.slice(random(2)).map(({ id, qty }) => ({ id, qty: 1 + random(qty) })),
      })
    },
    /** Some of a debit note, or its whole invoice. */
    takeBackCharge: async () => {
      const charge = await some("invoice_notes where type = 'debit'")
      if (!charge) return
      const note = { id: randomUUID(), invoice_id: charge.invoice_id, date: todayISO(), reason: 'Typed wrong' }
      const [{ id, qty }] = charge.items as { id: string; qty: number }[]
      const items = [{ id, qty: 1 + random(qty) }]
      // A draw of 1 cancels the whole invoice with the charge; a draw of 0 credits some pieces of
      // the debit note, which debit_note_id names.
      if (random(2)) await call('cancel_invoice', note)
      else await call('post_invoice_note', { ...note, type: 'credit', debit_note_id: charge.id, items })
    },
    collect: () => call('record_customer_payment', randomUUID(), one('Ali', 'Sara'), amount(), method(), day()),
    buy: () =>
      call('post_purchase', {
        ...{ id: randomUUID(), date: day(), supplier_name: 'Noor', freight_cost: one(0, amount()) },
        items: ['Apple', 'Pear'].map(name => ({ ...line(), item_code: name, description: name })),
        payment_method: one('cash', 'bank', 'credit'),
        ...(random(4) === 0 && {
          ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.7512 },
          ...{ exchange_rate_date: day(), exchange_rate_source: 'manual' },
        }),
      }),
    paySupplier: () =>
      call(
        'pay_supplier',
        {
          ...{ id: randomUUID(), supplier_name: 'Noor', amount: amount(), method: method(), date: day() },
        },
        one(true, false),
      ),
    /** A bill that was wrong. Some goods of it can have been sent back before. */
    cancelBill: async () => {
      // The status of a bill can be null, and a plain <> would leave such bills out, because a
      // comparison with null isn't true.
      const bill = await some("purchases where status is distinct from 'reversal'")
      if (bill) await call('cancel_bill', bill.id, true)
    },
    /** Some goods of a bill, all that is left of it, or what no bill is known of. */
    sendBack: async () => {
      const bill = await some('purchases where status is null')
      if (!bill) return
      const id = randomUUID()
      const [{ goods }] = await user.query<{ goods: { lines: { qty: number }[] } | null }>(
        'select returnable_goods($1) as goods',
        [bill.number],
      )
      if (!goods) return // A colleague cancelled it meanwhile.
      const part = goods.lines.slice(random(2)).map(piece => ({ ...piece, qty: 1 + random(piece.qty) }))
      const [purchase_ref, lines] = one(
        [bill.number, part],
        [bill.number, goods.lines],
        [null, [{ item_code: 'Apple', qty: 1, unit_cost: amount() }]],
      )
      const sent = { id, supplier_name: 'Noor', purchase_ref, date: day(), reason: 'Broken', lines }
      // These are two requests, so a return whose completion is refused stays saved. BALANCES
      // counts a return only once its status is completed.
      await call('save_purchase_return', sent)
      await call('complete_purchase_return', id)
    },
    spend: () => {
      const [spent, vat_rate] = [amount(), one(0, 15)]
      return call('post_expense', {
        ...{ id: randomUUID(), description: 'Rent', amount: spent, date: day(), method: method() },
        ...{ vat_rate, vat_amount: Math.round(spent * vat_rate) / 100, paid: one(true, false) },
        cost_center_id: one(null, 'north'),
        ...one({}, { category: one(...PAY_DEBTS), vendor: one(null, 'Noor') }),
      })
    },
    payLater: async () => {
      const expense = await some('expenses where paid is false')
      if (expense) await call('pay_expense', expense.id, method(), one(day(), expense.date))
    },
    deleteExpense: async () => {
      const expense = await some('expenses')
      if (expense) await call('cancel_expense', expense.id)
    },
    // More than 4000 is handed out each time, while a claim or a return takes 500 at most, so a
    // custody outlasts at least eight of them.
    issueCash: () =>
      call(
        'issue_petty_cash',
        { id: randomUUID(), custodian_name: 'Omar', issued_amount: 4000 + amount(), issued_date: day() },
        one('ar', 'en'),
      ),
    claimCash: async () => {
      const custody = await some("petty_cash_custodies where status = 'open'")
      if (!custody) return
      const id = randomUUID()
      await call('claim_petty_cash', {
        ...{ id, custody_id: custody.id, description: 'Fuel', amount: amount() / 10, claim_date: day() },
      })
      await call('decide_petty_cash_claim', id, random(4) > 0, 'Sara', 'Other')
    },
    returnCash: async () => {
      const custody = await some("petty_cash_custodies where status = 'open'")
      if (custody) await call('return_petty_cash', randomUUID(), custody.id, amount() / 10, one('ar', 'en'))
    },
    // The sign is drawn as well, so money goes both ways. The words up to the colon decide where
    // BALANCES looks for the money: those of the Omar line count towards account 1060, those of
    // the Ali line towards 1100. The other two have no colon.
    moveCash: () =>
      call('post_cash_movement', {
        ...{ id: randomUUID(), date: day(), amount: one(1, -1) * amount(), method: method() },
        description: one('Brought by the owner', 'To the bank', 'سلفة موظف: Omar', 'تحصيل من العميل: Ali'),
      }),
    redateCash: async () => {
      const movement = await some("cashbox where method = 'bank'")
      if (movement) await call('reconcile_movements', [movement.id], day())
    },
    /** A line of the bank's statement that the book lacks. */
    bookLine: () => {
      const line = { id: `bank ${randomUUID()}`, date: day(), description: 'Fee', method: 'bank' }
      return random(2)
        ? call('post_expense', {
            ...line,
            amount: amount(),
            category: one('Bank fees', ...PAY_DEBTS),
            _reconciled: true,
          })
        : call('post_cash_movement', { ...line, amount: amount(), reconciled: true, _own: one(true, false) })
    },
    undoLine: async () => {
      const movement = await some('cashbox where reconciled')
      // call passes values by position only, so the named p_undo is written out here. The inner
      // array is one value, the list of ids.
      if (movement) await user.query('select reconcile_movements($1, p_undo => true)', [[movement.id]])
    },
    /** A cheque that goes some steps of its way, also back. */
    moveCheque: async () => {
      const [id, direction] = [randomUUID(), one('in', 'out')]
      const party_name = direction === 'in' ? 'Ali' : 'Noor'
      await write('cheques', { id, direction, party_name, cheque_no: id, amount: amount(), due_date: day() })
      const again = direction === 'in' ? 'deposited' : 'pending'
      // A cheque that comes in starts with deposited, one that goes out with cleared, and after
      // bouncing either goes back to the state in again. The slice takes the way from its start,
      // so no step is skipped: for a cheque that comes in, a draw of 2 gives deposited, cleared,
      // bounced.
      const way = [...(direction === 'in' ? [again] : []), 'cleared', 'bounced', again, 'cleared', 'bounced']
      for (const status of way.slice(0, 1 + random(way.length))) await call('move_cheque', id, status)
    },
    // Kind, party and category are drawn independently of each other. About one voucher in seven
    // has no category, and BALANCES treats those of customers, and receipts from employees, in a
    // way of their own.
    issueVoucher: () =>
      call('issue_voucher', {
        ...{ id: randomUUID(), kind: one('receipt', 'payment'), date: day(), amount: amount(), method: method() },
        ...{ party_type: one('customer', 'supplier', 'employee', 'other'), party_name: one('Ali', 'Noor') },
        ...{ purpose: 'Deposit', category: one(null, 'Fuel', ...PAY_DEBTS) },
      }),
    voidVoucher: async () => {
      const voucher = await some("cash_vouchers where status = 'issued'")
      if (voucher) await call('void_voucher', voucher.id, 'Mistake')
    },
    runPayroll: () => {
      // The sums of the row have to fit its three details: 31.5 is three times 10.5, and 60.75
      // three times 20.25. The total adds the nets in whole hundredths, to keep binary fractions
      // out, and then the 31.5 as 3150: nets of 100, 200 and 300 give 631.5. Another number of
      // nets needs other constants.
      const nets = [amount(), amount(), amount()]
      return write('payroll', {
        month: `2025-${`${month}`.padStart(2, '0')}`,
        details: nets.map((net, at) => ({
          ...{ net, gosi_employer: 10.5, advance_deduction: 20.25, cost_center_id: ['north', 'south', null][at] },
        })),
        total: (nets.reduce((sum, net) => sum + Math.round(net * 100), 0) + 3150) / 100,
        ...{ net_paid: 0, gosi_deducted: false, gosi_employee: 0, gosi_employer: 31.5, advances: 60.75 },
      })
    },
    buyAsset: () =>
      write(
        'fixed_assets',
        {
          ...{ name: 'Van', acquisition_date: day(), cost: 5000 + amount(), status: 'active', supplier_name: 'Noor' },
          ...{ payment_method: one('cash', 'bank', 'credit', 'before'), vat_amount: one(0, 700.05) },
        },
        user,
      ),
    /** Goods that the company keeps for itself. */
    keepGoods: async () => {
      // One piece is taken below, so goods with less than a whole piece in stock are left out.
      const item = await some('inventory where qty >= 1')
      if (!item) return
      const kept = { name: 'Shelf', acquisition_date: day(), status: 'active', payment_method: 'stock' }
      await write('fixed_assets', { ...kept, item_id: item.id, item_qty: 1 }, user)
    },
    changeAsset: async () => {
      const asset = await some('fixed_assets')
      if (!asset) return
      if (random(3)) await call('dispose_asset', asset.id, amount(), one('cash', 'bank'), one(0, 0.15))
      else await call('cancel_asset', asset.id)
    },
    keepAsset: async () => {
      const asset = await some("fixed_assets where status = 'disposed'")
      if (asset) await call('take_back_disposal', asset.id)
    },
    depreciate: async () => {
      const asset = await some('fixed_assets')
      if (!asset) return
      // The same asset can come up again in the same month, so posting a month twice is among the
      // things tried here.
      await call('post_depreciation', [asset.id], `2025-${`${month}`.padStart(2, '0')}`, 'Depreciation')
    },
    writeEntry: async () => {
      // The lines balance whatever the sum: 20 gives a debit of 27 against credits of 20 and 7.
      // The prefix marks the entry as written by hand; bookkeeping.test.ts spares source ids that
      // begin with it when it deletes the entries of documents, because no backfill could bring
      // this one back.
      const [id, sum] = [`je-${randomUUID()}`, amount()]
      const lines = [
        { account: one('1000', '1010', '5000', '3000'), debit: sum + 7 },
        { account: one('1000', '1010', '2000', '3000'), credit: sum },
        { account: one('1000', '1200'), credit: 7 },
      ]
      await call('post_journal_entry', id, day(), 'Correction', 'manual', null, lines)
      if (random(2)) await call('reverse_journal_entry', id, `${id}-back`, day(), '')
    },
  } satisfies Record<string, () => Promise<unknown> | undefined>

  return {
    tasks,
    // day() reads the month at each call, as payroll and depreciation do, so tasks that were made
    // before follow the change.
    goToMonth(next: number) {
      month = next
    },
  }
}

/** What the server rightly refuses to somebody who acts at random. */
export const REFUSALS =
  /credit_exceeds_invoice|stock:(no_qty|exceeds|insufficient_stock)|custody_(balance|state)|bill_(sent_back|cancelled)|invoice_cancelled|expense_(not_due|taken_back|of_voucher|of_asset)|already_void|unbalanced|more_than_owed|asset_gone|asset_not_in_stock|bill_of_asset/

/** What documents and cash book say that stands on the accounts, worked out without a look at how they are posted. */
export const BALANCES = `
  with cash as (
    select *, substr(description, 1, strpos(description, ': ')) as words, app.paid_document(id) as document from cashbox
  ),
  by_hand as (
    select id from journal_entries
    where source in ('manual', 'reversal', 'opening_balances', 'vat_settlement', 'inventory_valuation', 'year_closing')
  ),
  owed as (
    select 1 as side, id, payment_method, coalesce(total_functional, total) as total,
      coalesce(vat_total_functional, vat_total) as vat from invoices
    union all
    select case type when 'debit' then 1 else -1 end, id, payment_method, coalesce(total_functional, total),
      coalesce(vat_total_functional, vat_total) from invoice_notes
  ),
  said as (
    select '1000' as account, (select sum(amount) from cash where method = 'cash') as amount
    union all select '1010', (select sum(amount) from cash where method = 'bank')
    union all select '1050',
      (select sum(issued_amount - returned_amount) from petty_cash_custodies)
        - (select sum(amount) from petty_cash_claims where status = 'approved')
    union all select '1060',
      -(select sum(amount) from cash where words = 'سلفة موظف:') - (select sum(advances) from payroll)
    union all select '1100',
      (select sum(side * total) from owed where payment_method = 'credit')
        - (select sum(amount) from cash where words ~ 'تحصيل من العميل:$')
        - (select coalesce(sum(amount), 0) from cash where document_kind ~ '^ecom' and party_kind = 'customer')
        - (select coalesce(sum(cash.amount), 0) from cash join cash_vouchers as voucher on voucher.id = document
           where party_type = 'customer' and category is null and words <> 'تحصيل من العميل:')
    union all select '2000', -(
      (select sum(coalesce(total_functional, total) + freight_cost) from purchases where payment_method = 'credit' and status is null)
        + (select coalesce(sum(amount + coalesce(vat_amount, 0)), 0) from expenses where paid is false)
        -- VAT that is paid later is owed on 2000 until then.
        + (select coalesce(sum(settled), 0) from expenses where paid is false and settles = 'vat')
        - (select coalesce(sum(settled), 0) from expenses as expense where paid is distinct from false and settles <> 'vat'
           and not exists (select from supplier_payments where id = expense.id))
        + (select sum(total) from payroll)
        + (select coalesce(sum(cost + vat_amount), 0) from fixed_assets where payment_method = 'credit')
        - (select coalesce(sum(total + vat_total), 0) from purchase_returns where status = 'completed')
        - (select sum(amount) from supplier_payments)
        + (select coalesce(sum(cash.amount), 0) from cash join cash_vouchers as voucher on voucher.id = document
           where concat_ws(' ', party_type, kind) = 'employee receipt' and category is null)
        - (select coalesce(sum(amount), 0) from petty_cash_claims
           where status = 'approved' and id not in (select id from expenses)))
    union all select '2100', -(
      (select sum(side * vat) from owed) - (select sum(coalesce(vat_total_functional, vat_total)) from purchases where status is null)
        - (select coalesce(sum(vat_amount), 0) from expenses)
        - (select coalesce(sum(vat_amount - disposal_vat), 0) from fixed_assets)
        - (select coalesce(sum(settled), 0) from expenses where settles = 'vat')
        + (select coalesce(sum(vat_total), 0) from purchase_returns where status = 'completed'))
  )
  select account, said.amount::float as documents, (
    select coalesce(sum(debit - credit), 0)::float from journal_lines as line
    where line.account = said.account and (account in ('1000', '1010') or entry_id not in (select id from by_hand))
  ) as journal
  from said order by account`

/** The checks of a page, all four kinds. */
export const CHECKS = `
  select check_key, operational::float, ledger::float from (
    select * from ledger_reconciliation($1, $2) union all select * from ledger_assets_reconciliation($1, $2)
    union all select * from ledger_cash_reconciliation($1, $2)
    union all select * from ledger_sectors_reconciliation($1, $2)) as checks`
