/*
 * Pins down the helpers for links between companies and a holding: telling a package from other
 * files, hashing, choosing who approves, and merging several companies' sums into one view and its
 * CSV. Small builders fill in defaults so that a case names just the fields it depends on. The
 * group tests share SUMS, so a changed figure there shifts the expected totals in more than one of
 * them.
 */
import { expect, test } from 'vitest'
import type { HoldingLink, Stakeholder, StakeholderShare } from '../../foundation/backend/schema'
import type { GroupSums } from '../jsonColumns'
import { buildGroupView, groupCsv } from './buildGroupView'
import { findHoldingParty, pickMainPartner, readLinkPackage, sha256Hex } from './links'

// The first package has seq 0, so a number must be told from a missing one by comparing with null;
// a truthiness check would turn it down.
test.each([
  ['a first package', '{"link_id":"a","seq":0,"payload_text":"[]","signature":"x"}', true],
  ['no link', '{"link_id":"","seq":1,"payload_text":"[]"}', false],
  ['no number', '{"link_id":"a","payload_text":"[]"}', false],
  ['no text', '{"link_id":"a","seq":1,"payload_text":5}', false],
  ['a list', '[1]', false],
  ['null', 'null', false],
  ['something else', 'PDF', false],
])('a package is told from other files: %s', (_, text, isPackage) => {
  // The whole object has to come back, extra fields such as the signature included. Text that
  // isn't JSON is parsed only inside the function, which catches the error.
  expect(readLinkPackage(text)).toEqual(isPackage ? JSON.parse(text) : null)
})

test('a digest has two digits for each byte', async () => {
  // This digest contains the byte 01, which would shrink to a single digit without padding.
  expect(await sha256Hex(new Blob(['abc']))).toBe('ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad')
})

test('the largest owner approves, but never the holding; that one is found by its register and its profit', () => {
  const party = (id: string, values: Partial<Stakeholder> = {}) =>
    ({ id, kind: 'partner', active: true, exit_on: null, cr_no: null, ...values }) as Stakeholder
  const share = (party_id: string, pct: number) =>
    ({ party_id, effective_from: '2026-01-01', ownership_pct: pct, profit_pct: pct }) as StakeholderShare
  const parties = [
    party('asleep', { active: false, cr_no: '1' }),
    party('lender', { kind: 'lender' }),
    party('first'),
    party('second'),
    party('holding', { cr_no: '1', exit_on: '2026-02-01' }),
  ]
  const shares = [
    share('asleep', 90),
    share('lender', 80),
    share('first', 20),
    share('second', 20),
    share('holding', 60),
  ]
  // Of the two owners at 20 the earlier wins, because a tie keeps the first. 'asleep' has 90 but
  // is inactive, and a lender's 80 is no ownership.
  expect(pickMainPartner(parties, shares, '2026-05-01', '1')?.id).toBe('first')
  expect(findHoldingParty(parties, shares, '1', '2026-05-01')?.id).toBe('holding')
  expect(findHoldingParty(parties, [], '1', '2026-05-01')).toBeUndefined()
  // An empty register must not match a party whose own number is empty.
  expect(findHoldingParty([party('x', { cr_no: '' })], [share('x', 5)], '', '2026-05-01')).toBeUndefined()
})

const link = (id: string, values: Partial<HoldingLink> = {}) =>
  ({ id, sub_name: id, sub_tenant: id, status: 'active', created_at: '2026-01-01', ...values }) as HoldingLink
const SUMS: GroupSums = {
  pushes: [{ link_id: 'a', last_push: '2026-05-01', manual: true }],
  periods: [
    { link_id: 'a', revenue: 1000, expenses: 700, profit: 300, loss: -500 },
    { link_id: 'b', revenue: 10.1, expenses: 0, profit: 10.1, loss: 0 },
  ],
  parties: [
    { link_id: 'a', src_id: '1', name: 'Huda  Ali' },
    { link_id: 'b', src_id: '2', name: ' huda ali' },
  ],
  shares: [{ link_id: 'a', party_id: '1', effective_from: '2026-01-01', ownership_pct: 60, profit_pct: 50 }],
  accounts: [
    { link_id: 'a', party_id: '1', kind: 'withdrawal', amount: -0.3 },
    { link_id: 'a', party_id: '1', kind: 'profit_share', amount: 0.1 },
    { link_id: 'b', party_id: '2', kind: 'loan', amount: 0.1 },
    { link_id: 'b', party_id: 'nameless', kind: 'loan', amount: 5 },
  ],
}

// 'old a' is revoked and shares its sub_tenant with 'a', so it adds no second company, while the
// revoked 'c' stands alone and stays.
test('one person is one line for the whole group, and each company counts once', () => {
  const links = [
    link('a'),
    link('b', { status: 'suspended' }),
    // Its companies were linked anew.
    link('old a', { sub_tenant: 'a', status: 'revoked' }),
    link('c', { status: 'revoked' }),
    link('d', { status: 'requested' }),
  ]
  const group = buildGroupView(SUMS, links, [], '2026-05-01')
  expect(group.companies.map(({ name, source }) => `${name} ${source}`)).toEqual(['a manual', 'b auto', 'c auto'])
  expect(group.totals).toEqual({ revenue: 1010.1, expenses: 700, profit: 310.1, loss: -500 })
  expect(group.persons.map(({ name, rows, totals }) => [name, rows.length, totals.balance])).toEqual([
    ['Huda  Ali', 2, -0.1],
    ['nameless', 1, 5],
  ])
  expect(group.persons[0].totals).toMatchObject({ withdrawals: 0.3, profitShare: 0.1, loans: 0.1 })

  // Naming b's party differently splits the merged line: two persons become three.
  const people = [{ link_id: 'b', src_party_id: '2', person_name: 'Another' }]
  expect(buildGroupView(SUMS, links, people).persons).toHaveLength(3)
})

test('spreadsheets read names as text', () => {
  const persons = buildGroupView(SUMS, [link('a', { sub_name: '=1+1 "x"' })], []).persons
  expect(groupCsv(persons, ['Person'])).toBe('\ufeff"Person"\n"Huda  Ali","\'=1+1 ""x""","60","50","0.1","0.3","-0.2"')
})
