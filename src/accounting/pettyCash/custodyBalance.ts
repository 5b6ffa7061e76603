import type { PettyCashClaim, PettyCashCustody } from '../../foundation/backend/schema'
import { num, roundMoney } from '../../foundation/text/numbers'

/** What became of a custody's cash. Claims that wait for their decision don't lower the balance. */
export function custodyBalance(
  custody: Pick<PettyCashCustody, 'id' | 'issued_amount' | 'returned_amount'>,
  claims: readonly Pick<PettyCashClaim, 'custody_id' | 'status' | 'amount'>[],
) {
  const sumOf = (status: PettyCashClaim['status']) =>
    claims
      .filter(claim => claim.custody_id === custody.id && claim.status === status)
      .reduce((sum, { amount }) => sum + num(amount), 0)
  const approved = roundMoney(sumOf('approved'))
  const returned = roundMoney(custody.returned_amount)
  return {
    approved,
    pending: roundMoney(sumOf('pending')),
    returned,
    balance: roundMoney(num(custody.issued_amount) - approved - returned),
  }
}
