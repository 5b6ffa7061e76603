import { expect, test } from 'vitest'
import { formatCell } from '../table/columns'
import { fieldColumns } from './fieldColumns'

const record = {
  id: '1',
  title: 'Spring',
  kind: 'b',
  open: true,
  budget: 12000,
  owner: 'e-1',
  owner_name: 'Ali',
  boss: 'e-2',
}

test('what a form asks for is read in the words of the form, once, and never as an id', () => {
  const columns = fieldColumns(
    [
      { key: 'title', label: 'Title' },
      { key: 'kind', label: 'Kind', type: 'select', options: () => [{ v: 'b', l: { ar: 'باء', en: 'Bee' } }] },
      { key: 'open', label: 'Open', type: 'yes_no' },
      { key: 'budget', label: 'Budget', type: 'number' },
      { key: 'owner', nameKey: 'owner_name', label: 'Owner', type: 'employee' },
      { key: 'boss', label: 'Boss', type: 'employee' },
      { key: 'quarter', label: 'Quarter', hidden: ({ kind }) => kind === 'b' },
      { key: 'helper', label: 'Helper', stored: false },
    ],
    record,
    'en',
    [{ key: 'title', label: 'Title' }],
  )
  expect(columns.map(column => `${column.label}: ${formatCell(column, record)}`)).toEqual([
    ...['Kind: Bee', 'Open: Yes', 'Budget: 12,000', 'Owner: Ali'],
  ])
})
