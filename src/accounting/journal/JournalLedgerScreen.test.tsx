import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show } from '../../../tests/screen'
import type { FilterBarState } from '../../foundation/lists/filters/usePeriodFilter'
import { JournalLedgerScreen } from './JournalLedgerScreen'
import { accountTyped } from './journalPages'
import type { PostedEntry } from './jsonColumns'
import { sourcesNamed } from './texts'

const entry = (id: string, more: Partial<PostedEntry>): PostedEntry => ({
  ...{ id, entry_date: '2026-05-01', memo: id, source: 'manual', source_id: null, reversal_of: null, created_at: '' },
  ...{ amount: 5, reversed: false, reversible: true },
  lines: [
    { id: 1, account: '1000', debit: 5, credit: 0, cost_center_id: null },
    { id: 2, account: '4000', debit: 0, credit: 5, cost_center_id: null },
  ],
  ...more,
})
const noop = () => {}
const bar: FilterBarState = {
  ...{ id: 'je', from: '', to: '', party: '', parties: [], q: '' },
  ...{ period: 'all', setPeriod: noop, setFrom: noop, setTo: noop, setParty: noop, setQ: noop },
}

const open = (canPost: boolean) =>
  show(
    <JournalLedgerScreen
      journal={{
        rows: [entry('open', {}), entry('back', { reversed: true, reversible: false })],
        ...{ count: 120, error: null, retry: noop, showMore: noop, account: undefined, bar },
      }}
      balances={[
        { account: '1000', debit: 5, credit: 0 },
        { account: '4000', debit: 0, credit: 4.99 },
      ]}
      ready
      canPost={canPost}
      codes={['1000']}
      nameOf={code => code}
      onPost={vi.fn()}
      onReverse={vi.fn()}
    />,
  )

test('only who may post is offered to, and nothing is taken back twice', () => {
  const { unmount } = open(true)
  click('je-row-open')
  expect(field('je-reverse-open')).toBeTruthy()
  click('je-row-back')
  expect(field('je-reversed-back').textContent).toBe('Reversed')
  expect(screen.queryByTestId(/^je-reverse-/)).toBeNull()
  expect(field('je-more').textContent).toBe('2 / 120 — +50')
  expect(field('tb-status').dataset.balanced).toBe('false')
  unmount()

  open(false)
  click('je-row-open')
  expect(screen.queryByTestId(/^je-(reverse-|new)/)).toBeNull()
})

test('a whole code or name of an account asks for what was posted on it', () => {
  const chart = { codes: ['4000', '5000'], nameOf: (code: string) => (code === '4000' ? 'Sales' : 'إيجار') }
  const typed = {
    ' ٤٠٠٠': '4000',
    sales: '4000',
    ايجار: '5000',
    'Sales invoice': undefined,
    400: undefined,
    '': undefined,
  }
  expect(Object.keys(typed).map(text => accountTyped(text, chart))).toEqual(Object.values(typed))
})

test('entries are found by what their source is called', () => {
  expect(sourcesNamed('ar', 'يدوي')).toEqual(['manual'])
  expect(sourcesNamed('en', ' SALES')).toEqual(['invoices'])
  expect(sourcesNamed('en', ' ')).toEqual([])
})
