/*
 * Checks diagnosePlatformMonth through its English wording. Each case goes from flow rows through
 * sumPlatformFlows, so the sums are tested along with the findings. A case states only the fields
 * that matter to it and the others are zero. The first table covers the headline, the second the
 * findings and their order, and the last test the drivers and the rounding.
 */
import { expect, test } from 'vitest'
import { withoutMarks } from '../../foundation/text/ltr'
import type { MonthFlow } from '../jsonColumns'
import { diagnosePlatformMonth } from './diagnosePlatformMonth'
import { sumPlatformFlows } from './platformFlows'

type Flows = Partial<MonthFlow>

const NOTHING: MonthFlow = {
  ...{ month: '2026-03', revenue: 0, opex: 0, liabilities: 0, cloud: 0, gateway: 0 },
  ...{ paying_tenants: 0, negative_rows: 0, unknown_rows: 0 },
}
/**
 * Both sides of a comparison carry the month 2026-03. That does no harm, because the filter here
 * accepts any row and the diagnosis works on sums without looking at dates.
 */
const month = (flows: Flows) => sumPlatformFlows([{ ...NOTHING, ...flows }], () => true)
/**
 * Cases read as before and then now, while diagnosePlatformMonth takes the current month first, so
 * the two change places here.
 */
const diagnose = (before: Flows, now: Flows) => diagnosePlatformMonth(month(now), month(before), 'en')

// In the first case the net is 100 before and 150 − 50 = 100 now, so it is unchanged and no driver
// is named, although two categories moved. From a net of 0 no percentage is given. Cloud costs of
// 80 and then 40 take the net from −80 to −40, which is 40 / 80 = +50%, as the base is used
// without its sign.
test.each<[Flows, Flows, tone: string, says: string, detail?: string]>([
  [{ revenue: 100 }, { revenue: 150, opex: 50 }, 'info', 'was unchanged from 100.00 SAR to 100.00 SAR (0%).'],
  [{}, { revenue: 50 }, 'good', 'rose from 0.00 SAR to 50.00 SAR.', 'Gross platform revenue (+50.00 SAR).'],
  [
    { cloud: 80 },
    { cloud: 40 },
    'good',
    'from -80.00 SAR to -40.00 SAR (+50%).',
    'Cloud computing costs (+40.00 SAR).',
  ],
  [
    { revenue: 1000 },
    { revenue: 1000, opex: 125 },
    'warn',
    'fell from 1,000.00 SAR to 875.00 SAR (−12.5%).',
    '(−125.00',
  ],
])('from %j to %j', (before, now, tone, says, detail) => {
  const { headline } = diagnose(before, now)
  // Direction marks and non-breaking spaces are taken out, so that the cases can be written with
  // ordinary characters.
  const plain = (text = '') => withoutMarks(text).replaceAll('\u00a0', ' ')
  expect([headline.tone, plain(headline.text)]).toEqual([tone, expect.stringContaining(says)])
  expect(plain(headline.detail)).toContain(detail ?? '')
  // The check above passes for any text when a case names no detail, since every string contains
  // the empty one. This one makes sure that a detail is there exactly when the case expects it.
  expect(Boolean(headline.detail)).toBe(Boolean(detail))
})

const PAID = { revenue: 1000, paying_tenants: 3 }
// Two cases show how the net sets the tone. With level revenue, new costs of 100 + 50 + 5 = 155
// take the net from 1,000 to 845, so the gateway fee is a warning. In the good month the net goes
// from 900 to 2,000 − 150 − 10 = 1,840, so a new fee of 10 is only information.
test.each<[string, Flows, Flows, [id: string, says: string][]]>([
  [
    'new subscribers',
    PAID,
    { revenue: 1200, paying_tenants: 4 },
    [['revenue_up', 'rose 20% with paying subscribers up from 3 to 4.']],
  ],
  [
    'renewals alone',
    PAID,
    { revenue: 1200, paying_tenants: 3 },
    [['revenue_up', 'unchanged at 3 — the growth came from renewals']],
  ],
  ['the first revenue', { opex: 1 }, PAID, [['revenue_first', '1,000.00']]],
  ['no revenue', PAID, {}, [['revenue_down', 'fell 100% — paying subscribers down from 3 to 0.']]],
  [
    'more taken back than paid',
    {},
    { revenue: -230 },
    [
      ['revenue_down', 'took back 230.00'],
      ['no_prev', ''],
    ],
  ],
  ['revenue after that', { revenue: -230 }, PAID, [['revenue_first', '1,000.00']]],
  [
    ...(['costs that eat the growth', PAID, { ...PAID, cloud: 100, gateway: 50, liabilities: 5 }] as const),
    [
      ['expense_driven', 'rising by 155.00'],
      ['cloud_first', 'cloud costs of 100.00'],
      ['gateway_warn', 'rose to 50.00'],
      ['liabilities', 'contributed to the drop'],
    ],
  ],
  [
    ...([
      'fees in a good month',
      { ...PAID, cloud: 100 },
      { revenue: 2000, paying_tenants: 4, cloud: 150, gateway: 10 },
    ] as const),
    [
      ['revenue_up', 'rose 100%'],
      ['cloud_up', 'rose 50%, in step with more paying subscribers'],
      ['gateway_info', 'fees of 10.00'],
    ],
  ],
  ['nothing new', PAID, PAID, [['stable', 'No significant variances']]],
  [
    'no month before',
    {},
    { opex: 5 },
    [
      ['expense_driven', '5.00'],
      ['no_prev', 'no previous-month data'],
    ],
  ],
  ['nothing at all', {}, {}, [['no_prev', 'no previous-month data']]],
])('%s', (_, before, now, expected) => {
  // Comparing whole lists also fixes the number and order of the findings: an extra one fails the
  // case. An empty expected text checks the id alone.
  expect(diagnose(before, now).rules.map(({ id, text }) => [id, withoutMarks(text)])).toEqual(
    expected.map(([id, says]) => [id, expect.stringContaining(says)]),
  )
})

// The net goes from 0.3 to 0.1 − 0.2 − 0.7 = −0.8, a change of −1.1, and the contributions −0.7,
// −0.2 and −0.2 add up to the same. The exact comparison with such fractions fails if the rounding
// to cents is dropped. Revenue and opex tie at −0.2, which shows the order of equals.
test('drivers add up to the change, the largest first and equal ones in the cockpit’s order', () => {
  const { drivers, delta } = diagnose({ revenue: 0.3 }, { revenue: 0.1, opex: 0.2, cloud: 0.7 })
  expect(drivers.map(({ key, contribution }) => [key, contribution])).toEqual([
    ['cloud', -0.7],
    ['revenue', -0.2],
    ['opex', -0.2],
    ['liabilities', 0],
    ['gateway', 0],
  ])
  expect(delta).toBe(-1.1)
})
