/*
 * Checks what the credit hint says, and its data-ok flag, for quotes and invoices around a
 * customer's limit. Each case puts its figures into a shared variable, which the mocked hook
 * returns when the hint renders.
 */
import { expect, test, vi } from 'vitest'
import { field, show } from '../../../tests/screen'
import { CreditHint } from './CreditHint'
import type { CustomerCredit } from './jsonColumns'

let credit: CustomerCredit
// Vitest hoists this call above the imports, so credit may only be read inside useFigures, which
// runs at render.
vi.mock('../backend/useFigures', () => ({ useFigures: () => ({ figures: credit }) }))

// A quote ignores what is granted: 1000 - 400 leaves 600, so 601 is 1 over. An invoice may reach
// outstanding + granted, here 990 + 500 = 1490, which leaves 500. Then 501 passes as the rest,
// being 1 above the grant, while 501.01 does not and is 1.01 over.
test.each([
  [
    'a quote within the limit',
    { limit: 1000, outstanding: 400, granted: 0 },
    600,
    false,
    'true',
    /^Available: .*600\.00 SAR.$/,
  ],
  [
    'a quote over it',
    { limit: 1000, outstanding: 400, granted: 900 },
    601,
    false,
    'false',
    /600\.00.*Over by: .*1\.00/,
  ],
  [
    'an invoice that an exception allows',
    { limit: 1000, outstanding: 990, granted: 500 },
    500,
    true,
    'true',
    /limit: .*1,000.*Available: .*500/,
  ],
  ['its rounded halalas', { limit: 1000, outstanding: 990, granted: 500 }, 501, true, 'true', /Available: .*500/],
  [
    'an invoice beyond the exception',
    { limit: 1000, outstanding: 990, granted: 500 },
    501.01,
    true,
    'false',
    /Over by: .*1\.01/,
  ],
  ['a riyal without one', { limit: 1000, outstanding: 400, granted: 0 }, 600.01, true, 'false', /Over by: .*0\.01/],
  ['no limit', { limit: null, outstanding: 990, granted: 0 }, 9e6, false, 'true', /^No credit limit$/],
])('before a sale on credit: %s', (_, figures, amount, invoice, ok, text) => {
  credit = figures
  show(<CreditHint testId="hint" customer="Noor" amount={amount} invoice={invoice} />)
  expect(field('hint').dataset.ok).toBe(ok)
  expect(field('hint').textContent).toMatch(text)
})
