import type { PettyCashClaim } from '../../foundation/backend/schema'
import { sharedTables, useCostCentres, useSharedTable } from '../../foundation/backend/sharedTables'
import { listState, unreadOf } from '../../foundation/backend/useTenantTable'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { isOwn } from '../../foundation/records/isOwn'
import { useWorkspace } from '../../foundation/workspace'
import { PettyCashPanel } from './PettyCashPanel'
import { pettyCashPostings } from './pettyCashPostings'

const postings = pettyCashPostings({
  custodies: sharedTables.petty_cash_custodies.actions,
  claims: sharedTables.petty_cash_claims.actions,
  cashbox: sharedTables.cashbox.actions,
})

export function PettyCashMount() {
  const { access, acting, actorName } = useWorkspace()
  const custodies = useSharedTable('petty_cash_custodies')
  const claims = useSharedTable('petty_cash_claims')
  useCostCentres()

  async function decide(claim: PettyCashClaim, approve: boolean) {
    const decided = await postings.decidePettyCashClaim(claim, approve, actorName)
    if (decided) tellSaved(claim.description)
  }
  // Without its claims a custody would look untouched.
  const unread = unreadOf(custodies, claims)
  return (
    <PettyCashPanel
      custodies={unread ? [] : custodies.rows}
      claims={claims.rows}
      {...listState(unread ?? custodies)}
      capped={custodies.capped || claims.capped}
      onIssue={postings.issuePettyCash}
      onClaim={postings.claimPettyCash}
      onDecide={decide}
      onReturn={postings.returnPettyCash}
      canApprove={access.approvals.includes('finance')}
      isOwn={custody => isOwn(acting, custody.employee_id, custody.custodian_name)}
    />
  )
}
