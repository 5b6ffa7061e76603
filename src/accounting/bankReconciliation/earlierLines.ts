import { addDays, isIsoDate } from '../../foundation/text/dates'
import { type BankStatementLine, FAR_DAYS } from './matchStatement'
import type { PaidLine } from './openMoney'

/**
 * Lines of an account's earlier statements that wait again, told by their names. Those of the weeks before the next statement come
 * in beside it: what was entered in their place would else be taken for a payment of its own. What lies within its days it has itself.
 */
export function earlierLines(names: readonly string[], owner: string, read: readonly BankStatementLine[]): PaidLine[] {
  const [first] = read.map(({ date }) => date).sort()
  if (!first || !read.every(({ date }) => isIsoDate(date))) return []
  const start = addDays(-FAR_DAYS, new Date(first))
  return names.flatMap(id => {
    const told = id.startsWith(`bank ${owner} `) && id.slice(`bank ${owner} `.length)
    const [, date, amount, reference, description] =
      /^\d+ (\d{4}-\d\d-\d\d) (-?\d+\.\d\d) (\S*) ?(.*)$/s.exec(told || '') ?? []
    return date >= start && date < first ? { id, date, amount: Number(amount), reference, description } : []
  })
}
