import { expect, test } from 'vitest'
import type { MatchCandidates, OpenLine } from './jsonColumns'
import { suggestMatches } from './suggestMatches'

const line = (id: string, line_date: string, amount: number, reference = '', description = ''): OpenLine => ({
  ...{ id, line_date, amount, reference, description },
})
const payment = (id: string, date: string, amount: number, reference = '', tenant_email = '') => ({
  ...{ id, date, amount, reference, tenant_email },
})
const cost = (id: string, date: string, amount: number, ref = '') => ({
  ...{ id, date, amount, ref, vendor: null, description: null },
})
const suggested = (candidates: Partial<MatchCandidates>) =>
  [...suggestMatches({ lines: [], revenue: [], expenses: [], ...candidates })].map(([line, { entry, score }]) => [
    ...[line, entry.id, score],
  ])

test.each<[string, Partial<MatchCandidates>, unknown[][]]>([
  [
    'its reference counts for more than two days',
    {
      lines: [line('a', '2024-03-10', 100, 'ABC123')],
      revenue: [payment('later', '2024-03-12', 100, 'abc123'), payment('same day', '2024-03-10', 100)],
    },
    [['a', 'later', 120]],
  ],
  [
    'another reference is borne with on the same day only',
    {
      lines: [line('a', '2024-03-10', 100, 'X1'), line('b', '2024-03-10', 200, 'X2')],
      revenue: [payment('p', '2024-03-11', 100, 'Y'), payment('q', '2024-03-10', 200, 'Y')],
    },
    [['b', 'q', 100]],
  ],
  [
    'a halala or a fourth day is too much',
    {
      lines: [line('a', '2024-03-10', 100)],
      revenue: [payment('p', '2024-03-10', 100.01), payment('q', '2024-03-14', 100)],
    },
    [],
  ],
  [
    'the first line gets the only entry',
    {
      lines: [line('a', '2024-03-10', 100), line('b', '2024-03-10', 100)],
      revenue: [payment('p', '2024-03-10', 100)],
    },
    [['a', 'p', 100]],
  ],
  [
    "a customer's mailbox in the description, from three letters on",
    {
      lines: [line('a', '2024-03-10', 100, '', 'Transfer of ACME ab')],
      revenue: [
        payment('p', '2024-03-10', 100, '', 'ab@company.test'),
        payment('q', '2024-03-11', 100, '', 'acme@company.test'),
      ],
    },
    [['a', 'q', 105]],
  ],
  [
    'money out, and nothing, are expenses',
    {
      lines: [line('a', '2024-03-10', -9), line('b', '2024-03-10', 0)],
      revenue: [payment('p', '2024-03-10', 9)],
      expenses: [cost('c', '2024-03-10', 9)],
    },
    [['a', 'c', 100]],
  ],
])('a line finds its entry: %s', (_, candidates, expected) => {
  expect(suggested(candidates)).toEqual(expected)
})

test('whatever is looked up at once is what a comparison of all pairs finds', () => {
  let seed = 1
  const pick = <Value>(...values: Value[]): Value => {
    seed = (seed * 48_271) % 2_147_483_647
    return values[seed % values.length]
  }
  const day = () => `2024-03-0${pick(1, 2, 3, 4, 5, 6)}`
  const reference = () => pick('', '', '1', '12', '123', 'ab12', 'AB', '*', 'b1')
  for (let round = 0; round < 200; round++) {
    const lines = Array.from({ length: 8 }, (_, at) =>
      line(`l${at}`, day(), pick(5, 5, 7, -5), reference(), pick('', 'acme', 'Acme noor', 'nooracme')),
    )
    const revenue = Array.from({ length: 8 }, (_, at) =>
      payment(`p${at}`, day(), pick(5, 5, 7), reference(), pick('', 'acme@x.test', 'noor@x.test', 'ac@x.test')),
    )
    const expenses = Array.from({ length: 3 }, (_, at) => cost(`c${at}`, day(), 5, reference()))

    const pairs = lines.flatMap(line => {
      const text = (line.reference ?? '').toLowerCase()
      const entries =
        line.amount > 0 ? revenue : expenses.map(cost => ({ ...cost, reference: cost.ref, tenant_email: '' }))
      return entries.flatMap(entry => {
        const days = Math.abs(Date.parse(entry.date) - Date.parse(line.line_date)) / 86_400_000
        const other = entry.reference.toLowerCase()
        const same = text !== '' && other !== '' && (text.includes(other) || other.includes(text))
        const [mailbox] = entry.tenant_email.split('@')
        const named = mailbox.length > 2 && (line.description ?? '').toLowerCase().includes(mailbox)
        const fits = entry.amount === Math.abs(line.amount) && days <= 3 && (!text || !other || same || days === 0)
        return fits ? [[line.id, entry.id, 100 - 10 * days + (same ? 40 : 0) + (named ? 15 : 0)] as const] : []
      })
    })
    const used = new Set<string>()
    const expected = pairs
      .sort((a, b) => b[2] - a[2])
      .filter(([line, entry]) => !used.has(line) && !used.has(entry) && used.add(line).add(entry))
    expect(suggested({ lines, revenue, expenses })).toEqual(expected)
  }
})
