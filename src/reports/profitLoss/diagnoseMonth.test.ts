import { expect, test } from 'vitest'
import { withoutMarks } from '../../foundation/text/ltr'
import { classifyExpense } from './classifyExpense'
import type { CycleFigures } from './cycleFigures'
import { cycleFigures } from './cycleFigures'
import { diagnoseMonth } from './diagnoseMonth'

/** A month in which only these flows moved. */
function month(flows: Partial<CycleFigures>): CycleFigures {
  const all = { ...cycleFigures({}, classifyExpense, () => true), ...flows }
  const opex = all.opexExpenses + all.payroll
  return { ...all, opex, net: all.sales - all.returns - all.purchases - opex - all.misc - all.liabilities }
}
const diagnose = (before: Partial<CycleFigures>, now: Partial<CycleFigures>) =>
  diagnoseMonth(month(now), month(before), { lang: 'en', fmt: amount => amount.toFixed(0) })

test.each([
  [{ sales: 1000 }, { sales: 1000 }, 'info', 'Net profit was unchanged from 1000 to 1000 (0%).', undefined],
  [{}, { sales: 500 }, 'good', 'Net profit rose from 0 to 500.', 'Biggest driver: Gross sales (+500).'],
  [
    ...[{ purchases: 1000 }, { purchases: 500 }, 'good', 'Net profit rose from -1000 to -500 (+50%).'],
    'Biggest driver: Gross purchases (+500).',
  ],
  [
    ...[{ sales: 900 }, { sales: 1000, misc: 400 }, 'warn', 'Net profit fell from 900 to 600 (−33.3%).'],
    'Biggest driver: Miscellaneous / government fees (−400).',
  ],
] as [Partial<CycleFigures>, Partial<CycleFigures>, string, string, string | undefined][])(
  'from %j to %j',
  (before, now, tone, text, detail) => {
    const { headline } = diagnose(before, now)
    expect([headline.tone, withoutMarks(headline.text), headline.detail && withoutMarks(headline.detail)]).toEqual([
      ...[tone, text, detail],
    ])
  },
)

const PAY = { sales: 90000, payroll: 30000, headcount: 3 }
test.each<[string, Partial<CycleFigures>, Partial<CycleFigures>, [id: string, says: string][]]>([
  [
    ...(['stock instead of sales', { sales: 10000, purchases: 2000 }, { sales: 8000, purchases: 5000 }] as const),
    [['asset_conversion_mixed', 'sales declined 20% while purchases rose 150%']],
  ],
  [
    ...(['the first stock', { sales: 10000 }, { sales: 8000, purchases: 5000 }] as const),
    [['asset_conversion_mixed', 'purchases rose by 5000']],
  ],
  [
    ...(['stock beside the same sales', { sales: 10 }, { sales: 10, purchases: 5 }] as const),
    [['asset_conversion', 'not due to a sales slowdown']],
  ],
  [
    ...(['some stock beside a payroll', { sales: 90000 }, { ...PAY, purchases: 8000 }] as const),
    [['payroll_first', 'a payroll run of 30000']],
  ],
  ['the first payroll', { sales: 1 }, PAY, [['payroll_first', 'a payroll run of 30000']]],
  ['more people', PAY, { ...PAY, payroll: 33000, headcount: 4 }, [['payroll_hiring', 'payroll rose 10%']]],
  ['a new colleague in another’s place', PAY, { ...PAY, payroll: 33000, hires: 1 }, [['payroll_hiring', '10%']]],
  ['the same people', PAY, { ...PAY, payroll: 33000 }, [['payroll_other', 'payroll rose 10%']]],
  [
    ...(['fees in a good month', { sales: 10 }, { sales: 900, misc: 50, govFees: 50 }] as const),
    [['annual_fees_info', 'fees of 50 ']],
  ],
  ['fees in a bad month', { sales: 10 }, { sales: 10, misc: 50, govFees: 50 }, [['annual_fees', 'net profit fell']]],
  ['nothing new', { sales: 10 }, { sales: 11 }, [['stable', 'No significant variances']]],
  ['nothing to compare with', {}, { sales: 11 }, [['stable', 'no previous-month data']]],
  [
    ...(['a first month with pay', {}, PAY] as const),
    [
      ['payroll_first', '30000'],
      ['no_prev', 'no previous-month data'],
    ],
  ],
])('%s', (_, before, now, rules) => {
  const found = diagnose(before, now).rules
  expect(found.map(({ id }) => id)).toEqual(rules.map(([id]) => id))
  for (const [at, [, says]] of rules.entries()) expect(withoutMarks(found[at].text)).toContain(says)
})

test('the drivers add up to the change, the strongest first', () => {
  const { drivers, delta } = diagnose({ sales: 100, returns: 5, misc: 20 }, { sales: 120, returns: 10, misc: 40 })
  expect(drivers.slice(0, 4).map(({ key, contribution }) => [key, contribution])).toEqual([
    ['sales', 20],
    ['misc', -20],
    ['returns', -5],
    ['purchases', 0],
  ])
  expect(delta).toBe(-5)
})
