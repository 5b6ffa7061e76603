import { PageBody, PageHeading } from '../../foundation/kit/screens/PageHeading'
import { useLanguage } from '../../foundation/text/language'
import { ApprovalLimitsPanel } from '../approvalLimits/ApprovalLimitsPanel'
import { ChartOfAccountsPanel } from '../chartOfAccounts/ChartOfAccountsPanel'
import { GroupConsolidationPanel } from '../group/GroupConsolidationPanel'
import { LockedSectionGate } from './LockedSectionGate'
import { lockText } from './texts'

interface FinanceControlsPanelProps {
  canManage?: boolean
  /** Who changes something, by name. */
  user?: string
}

/** What changes how the company's books are built or shared. */
export function FinanceControlsPanel({ canManage = false, user = '' }: FinanceControlsPanelProps) {
  const { lang } = useLanguage()
  return (
    <div data-testid="finance-controls" className="grid grid-cols-1 gap-4">
      <PageHeading title={lockText(lang, 'controls')} subtitle={lockText(lang, 'controls_d')} />
      <PageBody>
        <LockedSectionGate feature="coa" canRequest={canManage}>
          <ChartOfAccountsPanel canEdit={canManage} />
        </LockedSectionGate>
        <LockedSectionGate feature="approval_limits" canRequest={canManage}>
          <ApprovalLimitsPanel canEdit={canManage} user={user} />
        </LockedSectionGate>
        <GroupConsolidationPanel canManage={canManage} />
      </PageBody>
    </div>
  )
}
