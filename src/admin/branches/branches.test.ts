import { expect, test } from 'vitest'
import type {
  BranchDocument,
  BranchObligation,
  BranchObligationPayment,
  Vehicle,
  VehicleMaintenance,
  VehiclePermit,
} from '../../foundation/backend/schema'
import { withoutMarks } from '../../foundation/text/ltr'
import { alertLine, branchAlerts, branchFigures, consolidateBranches } from './branchAlerts'
import { expiryState, obligationState, obligationSummary } from './dueDates'
import { maintenanceDue } from './fleet'

const TODAY = '2026-05-10'

test.each([
  [TODAY, 'soon', 0],
  ['2026-05-09', 'expired', -1],
  ['2026-06-09', 'soon', 30],
  ['2026-06-10', 'ok', 31],
  [null, 'none', null],
])('a paper until %s: %s', (date, key, days) => {
  expect(expiryState(date, TODAY)).toEqual({ key, days })
})

const obligation = (values: Partial<BranchObligation>) =>
  ({
    ...{ id: 'o', branch_id: 'b', kind: 'rent', title: 'Shop', amount: 1000, frequency: 'monthly', remind_days: 0 },
    ...{ active: true, next_due: TODAY, end_date: null },
    ...values,
  }) as BranchObligation

test.each([
  ['paused, however late', { active: false, next_due: '2026-01-01' }, { key: 'inactive' }],
  ['past its end', { next_due: '2026-05-09', end_date: '2026-05-01' }, { key: 'ended' }],
  ['due today', {}, { key: 'due', days: 0 }],
  ['due yesterday', { next_due: '2026-05-09' }, { key: 'overdue', days: -1 }],
  ['due within its reminder', { next_due: '2026-05-17', remind_days: 7 }, { key: 'due', days: 7 }],
  ['due later', { next_due: '2026-05-18', remind_days: 7 }, { key: 'upcoming', days: 8 }],
])('an obligation %s', (_, values, state) => {
  expect(obligationState(obligation(values), TODAY)).toEqual(state)
})

test('what obligations come to counts what runs, and what was paid this year and not taken back', () => {
  const payment = (paid_on: string, taken_back_at: string | null = null) =>
    ({ paid_on, taken_back_at, amount: 100.1 }) as BranchObligationPayment
  const { monthlyLoad, paidYear } = obligationSummary(
    [
      obligation({ frequency: 'yearly', amount: 12_000 }),
      obligation({ frequency: 'quarterly' }),
      obligation({ active: false }),
      obligation({ end_date: '2026-05-01' }),
    ],
    [payment('2026-01-01'), payment('2026-02-01'), payment('2025-12-31'), payment('2026-02-01', '2026-02-02')],
    TODAY,
  )
  expect({ monthlyLoad, paidYear }).toEqual({ monthlyLoad: 1333.33, paidYear: 200.2 })
})

const van = (values: Partial<Vehicle> = {}) =>
  ({
    ...{ id: 'v', branch_id: 'b', plate_no: 'ABC 1', odometer: 40_200, status: 'active', registration_expiry: null },
    ...{ insurance_expiry: null, inspection_expiry: null, operating_card_expiry: null },
    ...values,
  }) as Vehicle
const service = (values: Partial<VehicleMaintenance> = {}) =>
  ({
    ...{
      vehicle_id: 'v',
      kind: 'oil',
      done_on: '2026-01-01',
      odometer: null,
      next_due_date: null,
      next_due_km: 40_600,
    },
    ...values,
  }) as VehicleMaintenance

test.each([
  ['by kilometres', van(), [service()], [['oil', 'soon', null, 400]]],
  ['past its kilometres', van({ odometer: 40_700 }), [service()], [['oil', 'overdue', null, -100]]],
  [
    'whichever comes first',
    van(),
    [service({ next_due_date: '2026-05-20', next_due_km: 60_000 })],
    [['oil', 'soon', 10, 19_800]],
  ],
  [
    'cleared by the next one',
    van({ odometer: 50_000 }),
    [service(), service({ done_on: '2026-02-01', next_due_km: null })],
    [],
  ],
  [
    'the higher reading of a day',
    van(),
    [service({ odometer: 10, next_due_km: 1 }), service({ odometer: 20, next_due_km: 90_000 })],
    [],
  ],
  ['another vehicle', van({ id: 'w' }), [service()], []],
])('a service is due %s', (_, vehicle, records, due) => {
  expect(maintenanceDue(vehicle, records, TODAY).map(({ kind, key, days, km }) => [kind, key, days, km])).toEqual(due)
})

test('alerts begin with what is longest overdue, and say what it is', () => {
  const paper = { branch_id: 'b', doc_type: 'cr', title: 'CR 1', status: 'active' }
  const alerts = branchAlerts({
    documents: [
      { ...paper, expiry_date: '2026-06-01' },
      { ...paper, expiry_date: '2026-01-01', status: 'renewed' },
    ] as BranchDocument[],
    obligations: [obligation({ next_due: '2026-05-09' })],
    vehicles: [
      van({ insurance_expiry: '2026-05-01' }),
      van({ id: 'x', status: 'sold', insurance_expiry: '2026-01-01' }),
    ],
    maintenance: [service(), service({ kind: 'tyres', next_due_km: 40_000 })],
    permits: [
      { permit_type: 'municipal', driver_name: '', permit_no: '77', valid_to: TODAY },
      { permit_type: 'makkah_entry', vehicle_id: 'v', driver_name: 'Ali', permit_no: '78', valid_to: TODAY },
      { permit_type: 'makkah_entry', vehicle_id: 'x', driver_name: 'Ali', permit_no: '79', valid_to: TODAY },
    ] as VehiclePermit[],
    today: TODAY,
  })
  expect(alerts.map(alert => `${alert.level} ${withoutMarks(alertLine(alert, 'en'))}`)).toEqual([
    'red ABC 1: Insurance — 9d ago',
    'red Rent: Shop — 1d ago',
    'red ABC 1: Tyres — 0 km left',
    'amber ABC 1: Oil change — 400 km left',
    'amber Municipal: 77 — today',
    'amber Makkah entry permit: ABC 1 — today',
    'amber Commercial registration: CR 1 — in 22d',
  ])
})

test('branches add up to the halala, and a cost centre that two of them share counts once', () => {
  const sums = { branch_id: 'b', staff: 2, payroll: 0, registers: 1, open_shifts: 0 }
  const shared = branchFigures({}, { ...sums, centre: 'shared', sales: 0.2, expenses: 0 })
  const figures = [branchFigures({}, { ...sums, centre: 'own', sales: 0.1, expenses: 0.3 }), shared, shared]
  expect(consolidateBranches(figures)).toEqual({ netSales: 0.3, expenses: 0.3, result: 0, staff: 6, registers: 3 })
})
