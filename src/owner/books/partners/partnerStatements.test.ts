import { expect, test } from 'vitest'
import type { PartnerLedgerEntry } from '../../../foundation/backend/schema'
import { partnerStatement } from './partnerStatements'

test('a partner’s account runs in the order of its days, then of its entries', () => {
  const entry = (kind: PartnerLedgerEntry['kind'], amount: number, day: number, minute = 0) => ({
    ...{ kind, amount, entry_date: `2026-03-0${day}`, created_at: `2026-04-01T10:0${minute}:00`, partner_id: 'ali' },
    ...{ id: `${kind}${day}${minute}`, method: null, reference: null, note: null, period_id: null, created_by: null },
  })
  const account = partnerStatement(
    [
      entry('adjustment', -50, 3, 1),
      entry('contribution', 200.1, 3),
      entry('withdrawal', -300, 2),
      entry('profit_share', 1000.2, 1),
      { ...entry('profit_share', 9999, 1), partner_id: 'badr' },
    ],
    'ali',
  )
  expect(account.rows.map(({ balance }) => balance)).toEqual([1000.2, 700.2, 900.3, 850.3])
  expect(account).toMatchObject({
    closing: 850.3,
    shares: 1000.2,
    withdrawals: -300,
    contributions: 200.1,
    adjustments: -50,
  })
})
