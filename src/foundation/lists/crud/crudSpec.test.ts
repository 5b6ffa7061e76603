import { expect, test } from 'vitest'
import { type CrudField, defaultFormValues, type EnteredRecord, recordOf } from './crudSpec'

test('a new form is empty where its fields name no default', () => {
  const fields = [
    { key: 'qty', type: 'number' as const },
    { key: 'items', type: 'lines' as const },
    { key: 'note', default: null },
    { key: 'discount', type: 'number' as const, default: 0 },
    { key: 'active', default: false },
  ]
  expect(defaultFormValues(fields)).toEqual({ qty: '', items: [], note: '', discount: 0, active: false })
})

interface Plan {
  name: string
  amount: number | null
  owner_id: string
  owner_name: string | null
  active: boolean | null
  lines: { code: string; qty: number | null }[]
}

test('a form gives what the columns of its fields hold', () => {
  const fields = [
    { key: 'name', label: 'Name', required: true },
    { key: 'amount', label: 'Amount', type: 'number' },
    { key: 'owner_id', label: 'Owner', type: 'employee', nameKey: 'owner_name', required: true },
    { key: 'active', label: 'Active', type: 'yes_no' },
    {
      key: 'lines',
      label: 'Lines',
      type: 'lines',
      required: true,
      cols: [{ key: 'qty', label: 'Qty', type: 'number' }],
    },
    { key: 'sum', label: 'Sum', stored: false },
  ] satisfies CrudField<Plan>[]
  const entered = {
    ...{ name: ' Noor ', amount: '0', owner_id: 'e1', owner_name: 'Sara', active: false, sum: '7', id: '9' },
    lines: [
      { code: 'a', qty: '2.5' },
      { code: 'b', qty: '' },
    ],
  }
  // The type says the same, so that no screen has to turn texts into numbers.
  const record: EnteredRecord<Plan, (typeof fields)[number]> = recordOf(fields, entered)
  const plan: Plan = record
  expect(plan).toEqual({
    ...{ name: 'Noor', amount: 0, owner_id: 'e1', owner_name: 'Sara', active: false },
    lines: [
      { code: 'a', qty: 2.5 },
      { code: 'b', qty: null },
    ],
  })
  // @ts-expect-error what can be left empty may be null
  void (record.amount satisfies number)
  // @ts-expect-error it is no column
  void record.sum
})
