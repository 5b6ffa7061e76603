import { expect, test } from 'vitest'
import type { Employee } from '../../foundation/backend/schema'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import { type MoneyEntry, payStatement } from './payStatement'
import { statementHtml } from './printEmployeeStatement'

const sara = { name: '<b>Sara', salary: 4000, housing_allowance: 1000.1 } as Employee
const entry = (type: MoneyEntry['type'], amount: number, status: MoneyEntry['status'] = 'approved') =>
  ({ id: `${type} ${amount}`, type, amount, status, date: '2026-03-01' }) as MoneyEntry

test('a statement sums what was advanced, awarded and fined, but for what was rejected', () => {
  const statement = payStatement(sara, [
    entry('advance', 500),
    entry('advance', 70, 'rejected'),
    entry('advance', 30, 'pending_dept'),
    entry('bonus', 0.1),
    entry('bonus', 0.2, 'settled'),
    entry('penalty', 150),
  ])
  // Of an advance that pay is recovering, what is left counts.
  expect(payStatement(sara, [{ ...entry('advance', 500), left: 200 }]).advances).toBe(200)
  expect(statement).toMatchObject({ allowances: 1000.1, gross: 5000.1, advances: 530, bonuses: 0.3, penalties: 150 })

  const paper = statementHtml(sara, statement, { company_name: 'Noor & Co' }, (key: TextKey) => translate('en', key))
  expect(paper).toContain('&lt;b&gt;Sara')
  expect(paper).toContain('Noor &amp; Co')
  // Nobody takes for a debt what only was asked for.
  expect(paper).toContain('Salary advance — Awaiting department approval')
  expect(paper).not.toContain('70.00')
})
