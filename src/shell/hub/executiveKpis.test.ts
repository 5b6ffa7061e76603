import { expect, test } from 'vitest'
import { type ExecutiveInput, executiveKpis } from './executiveKpis'

const nothing: ExecutiveInput = {
  agingRows: [],
  invoices: [],
  expenses: [],
  requests: [],
  steps: [],
  hiring: [],
  employees: [],
  inventory: [],
  projects: [],
  tasks: [],
}
const figures = (input: { [List in keyof ExecutiveInput]?: object[] }, today = '2026-10-05') =>
  executiveKpis({ ...nothing, ...input } as ExecutiveInput, today)

test('sales count when active and of this month, in riyals and to the halala; expenses whatever their state', () => {
  const invoices = [
    { status: 'active', date: '2026-10-01', total: 0.1 },
    { status: 'active', date: '2026-10-31', total: 0.2 },
    { status: 'active', date: '2026-10-02', total: 10, total_functional: 37.5 },
    { status: 'active', date: '2026-09-30', total: 1000 },
    { status: 'cancelled', date: '2026-10-01', total: 1000 },
    { status: 'active', date: null, total: 1000 },
  ]
  const expenses = [
    { date: '2026-10-01', amount: 20, paid: false },
    { date: '2026-09-30', amount: 1000 },
  ]
  expect(figures({ invoices, expenses })).toMatchObject({ monthSales: 37.8, monthExpenses: 20 })
})

test.each([
  ['nobody', [], 0, 0],
  ['one Saudi of three, and one who left', [{ is_saudi: true }, {}, {}, { is_saudi: true, active: false }], 3, 33.3],
])('the share of Saudis among %s', (_, employees, headcount, saudisationPct) => {
  expect(figures({ employees })).toMatchObject({ headcount, saudisationPct })
})

test('what reaches its minimum is low, and a task is late from the day after it was due', () => {
  const inventory = [
    { qty: 3, min_stock: null },
    { qty: 3.5, min_stock: null },
    { qty: 0, min_stock: 0 },
  ]
  const tasks = [
    { status: 'open', due_date: '2026-10-04' },
    { status: 'open', due_date: '2026-10-05' },
    { status: 'open', due_date: null },
    { status: 'done', due_date: '2026-10-01' },
  ]
  expect(figures({ inventory, tasks })).toMatchObject({ lowStock: 2, overdueTasks: 1 })
})
