import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { SalaryStep } from '../../../src/hr/transfers/jsonColumns'
import { randomNumbers } from '../../../tests/tillPages'
import { newOwner, type User } from '../../callers'
import { payMonth } from './payrollRun'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const MONTHS = ['2026-01', '2026-02', '2026-03']
const WAGES = { omar: 3000, sara: 3500, noor: 4000, huda: 5200.5 }
const CARDS = { omar: '1012345671', sara: '1012345672', noor: '1012345673', huda: '1012345674' }
type Name = keyof typeof WAGES
const NAMES = Object.keys(WAGES) as Name[]

type Step = (company: ReturnType<typeof stepsOf>) => Promise<unknown>
/** Steps that follow each other; those of other facts can come between them. */
type Fact = Step[]

/** What happens in a company; its documents bear the names that `id` gives them. */
function stepsOf(owner: User) {
  const id = (name: string) => `${name} ${owner.id}`
  /** Or the first one that is open, once that is closed. */
  const dayOf = async (day: string) =>
    (
      await owner.query<{ day: string }>(
        'select greatest($1::date, (select locked_through + 1 from period_locks))::text as day',
        [day],
      )
    )[0].day
  const spend = async (name: string, amount: number, day: string, more: object) =>
    owner.query('select post_expense($1)', [
      {
        ...{ id: id(name), description: name, amount, date: await dayOf(day), method: 'bank' },
        ...{ category: 'Salaries & wages', ...more },
      },
    ])
  const voucher = async (name: string, amount: number, month: string, more: object) =>
    owner.query('select issue_voucher($1)', [
      {
        ...{ id: id(name), kind: amount > 0 ? 'payment' : 'receipt', amount: Math.abs(amount), purpose: 'Pay' },
        ...{ date: await dayOf(`${month}-27`), method: 'cash', category: 'Salaries & wages', pays: month, ...more },
      },
    ])
  return {
    owner,
    id,
    spend,
    give: (name: string, to: Name | 'lina', amount: number, month: string, more = {}) =>
      voucher(name, amount, month, { party_type: 'employee', party_id: id(to), party_name: to, ...more }),
    drop: (name: string) => owner.query(`select void_voucher($1, 'Mistake')`, [id(name)]),
    approve: (name: string, month: string) =>
      payMonth(owner, month, {
        id: id(name),
        shares: Object.fromEntries(NAMES.map(name => [id(name), { employee: '0', employer: '60' }])),
        accepted: ['short', 'again', 'left'],
      }),
    /** Pays whoever left her award, with some of her last pay. */
    async award(name: string, more: number) {
      const [{ net }] = await owner.query<{ net: number }>('select net_amount::float as net from employee_offboardings')
      const lina = { party_type: 'employee', party_id: id('lina'), party_name: 'lina' }
      await voucher(name, net + more, '2026-02', lina)
    },
    /** Records what the bank did with the file of a month, and books what that asks for. */
    async transfer(name: string, month: string, back: Name[]) {
      const sent = { id: id(name), run_id: id(`run ${month}`), bank_key: 'rajhi', bank_name: 'R', bank_ref: 'B' }
      await owner.query('select record_salary_transfer($1)', [
        { ...sent, transferred_on: `${month}-27`, rejected: back.map(who => CARDS[who]) },
      ])
      for (let at = 1; at < 9; at++) {
        const [{ steps }] = await owner.query<{ steps: SalaryStep[] }>('select salary_steps($1) as steps', [month])
        if (steps.length === 0) return
        const [{ kind, amount }] = steps
        const all = { party_type: 'other', party_name: 'All', method: 'bank' }
        await voucher(`${name} ${at}`, kind === 'payment' ? amount : -amount, month, all)
      }
      throw new Error('It asks for ever more')
    },
  }
}

function factsOf(seed: number): Fact[] {
  const random = randomNumbers(seed)
  const chance = (share: number) => random() < share
  const pick = <T>(...of: T[]) => of[Math.floor(random() * of.length)]
  const byFile = chance(0.3)
  const facts: Fact[] = []
  for (const month of MONTHS) {
    const run: Fact = [c => c.approve(`run ${month}`, month)]
    if (chance(0.4)) {
      run.unshift(
        c => c.approve(`wrong ${month}`, month),
        c => c.owner.query('select take_back_payroll($1)', [c.id(`wrong ${month}`)]),
      )
    }
    facts.push(run)
    if (month === '2026-02') {
      if (byFile) run.unshift(c => c.award('award', 1000))
      else if (chance(0.5)) facts.push([c => c.award('award', 1000)])
      else facts.push([c => c.award('award', 0)], [c => c.give('last pay', 'lina', 1000, month)])
    }

    const named = NAMES.filter(() => chance(0.4))
    const others = NAMES.filter(who => !named.includes(who))
    for (const who of named) {
      // What a file holds is a fact of its own: it lacks what was paid before.
      const more = byFile ? 0 : pick(0, 0, 0, 500, -500)
      const paid: Fact = [c => c.give(`pay ${who} ${month}`, who, WAGES[who] + more, month)]
      if (byFile) run.push(...paid)
      else facts.push(paid)
      if (more > 0 && chance(0.5)) facts.push([c => c.give(`back ${who} ${month}`, who, -more, month)])
    }
    if (byFile && others.length > 0) {
      const back = others.filter(() => chance(0.2))
      run.push(c => c.transfer(`file ${month}`, month, back))
      for (const who of back) run.push(c => c.give(`again ${who} ${month}`, who, WAGES[who], month))
    } else if (!byFile) {
      const sum = others.reduce((total, who) => total + WAGES[who], 0) + pick(0, 0, 23, -500)
      if (sum > 0) facts.push([c => c.spend(`sum ${month}`, sum, `${month}-27`, { pays: month })])
      const [pay, expense] = [pick(700, 3000), pick(900, 8000)]
      if (chance(0.4)) {
        facts.push([c => c.give(`wrong pay ${month}`, 'omar', pay, month), c => c.drop(`wrong pay ${month}`)])
      }
      if (chance(0.3)) {
        facts.push([
          c => c.spend(`wrong sum ${month}`, expense, `${month}-26`, { pays: month }),
          c => c.owner.query('select cancel_expense($1)', [c.id(`wrong sum ${month}`)]),
        ])
      }
    }
    if (chance(0.3)) facts.push([c => c.spend(`labour ${month}`, 900, `${month}-12`, { pays: 'others' })])
    const insurance = 240 + pick(0, 0, 15, -0.4)
    if (chance(0.8)) {
      const category = 'Social insurance (GOSI)'
      facts.push([c => c.spend(`insurance ${month}`, insurance, `${month}-17`, { category })])
    }
    if (month === '2026-01' && chance(0.4)) {
      run.push(c => c.owner.query(`insert into period_locks (locked_through) values ('2026-01-31')`))
    }
  }
  return facts
}

/** Enters all that happened, `shuffled` or as it came, and tells how the company stands. */
async function standing(facts: Fact[], shuffled?: number) {
  const owner = await newOwner(db)
  const company = stepsOf(owner)
  for (const name of NAMES) {
    await owner.query(
      `insert into employees (id, name, salary, hire_date, national_id) values ($1, $2, $3, '2020-01-01', $4)`,
      [company.id(name), name, WAGES[name], CARDS[name]],
    )
  }
  await owner.query(
    `insert into employees (id, name, salary, hire_date, national_id) values ($1, 'lina', 3000, '2020-01-01', '1012345675')`,
    [company.id('lina')],
  )
  await owner.query(
    `insert into employee_offboardings (id, employee_id, reason, last_day) values ($1, $2, 'resignation', '2026-02-10')`,
    [company.id('case'), company.id('lina')],
  )
  await db.query(`update employee_offboardings set status = 'cleared' where id = $1`, [company.id('case')])
  await owner.query('select settle_offboarding($1)', [company.id('case')])
  const random = shuffled === undefined ? () => 0 : randomNumbers(shuffled)
  const left = facts.map(steps => [...steps])
  while (left.length > 0) {
    const at = Math.floor(random() * left.length)
    await left[at].shift()?.(company)
    if (left[at].length === 0) left.splice(at, 1)
  }
  await company.approve('next', '2026-04')

  const ofCompany = async (query: string) => (await db.query<object>(query, [owner.id])).rows
  return {
    unexplained: await ofCompany(
      `select account from (
         select '2000' as account, sum(owed - settled) as owed from app.pay_debts where tenant_id = $1
       ) as debts where owed <> (select sum(credit - debit) from journal_lines where tenant_id = $1 and account = '2000')`,
    ),
    owed: await ofCompany(
      `select month, kind, sum(owed - settled)::float as owed from app.pay_debts
       where tenant_id = $1 group by 1, 2 order by 1, 2`,
    ),
    // What is found after a month was closed is a cost of the next one.
    books: await owner.query(
      `select account, case when not exists (select from period_locks) then to_char(entry_date, 'YYYY-MM') end as month,
         sum(debit - credit)::float as sum
       from journal_lines group by 1, 2 having sum(debit - credit) <> 0 order by 1, 2`,
    ),
    files: await ofCompany(
      `select run.month, line ->> 'name' as name, (line ->> 'net')::float as net
       from payroll as run, jsonb_array_elements(app.transfer_lines(run)) as line where tenant_id = $1 order by 1, 2`,
    ),
    unbalanced: await owner.query('select entry_id from journal_lines group by 1 having sum(debit) <> sum(credit)'),
    differs: await owner.query('select * from ledger_reconciliation() where abs(diff) > 0.004'),
  }
}

// More of them: COMPANIES=200
const seeds = Array.from({ length: Number(process.env.COMPANIES ?? 6) }, (_, at) => at + 1)
test.each(seeds)('what months owe and cost is the same in whatever order it was entered: company %i', async seed => {
  const facts = factsOf(seed)
  const asItCame = await standing(facts)
  expect(asItCame).toMatchObject({ unexplained: [], unbalanced: [], differs: [] })
  for (const order of [1, 2]) expect(await standing(facts, seed * 10 + order)).toEqual(asItCame)
})
