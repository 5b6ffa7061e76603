import { LockKeyhole } from 'lucide-react'
import type { UnlockRequest } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { PageBody, PageHeading } from '../../foundation/kit/PageHeading'
import { refusalText } from '../../foundation/kit/refusalTexts'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { ApprovalLimitsPanel } from '../approvalLimits/ApprovalLimitsPanel'
import { approvalLimitText } from '../approvalLimits/texts'
import { ChartOfAccountsPanel } from './ChartOfAccountsPanel'
import { chartText } from './texts'

/** What changes how the books are built. Each section opens once the platform approved a request for it. */
export function FinanceControlsMount() {
  const { t, lang } = useLanguage()
  const { isAdmin, actorName } = useWorkspace()
  const requests = useOptionalTenantTable('unlock_requests')
  const { loading, onRetry } = listState(requests)
  const unread = requests.rows.length === 0 && requests.exists !== false
  const isOpen = (section: UnlockRequest['feature']) =>
    requests.rows.some(({ feature, status }) => feature === section && status === 'approved')

  return (
    <div data-testid="finance-controls" className="grid grid-cols-1 gap-3">
      <PageHeading title={t('tab_ledger_controls')} />
      <PageBody>
        {unread && loading ? (
          <ScreenLoading />
        ) : unread && onRetry ? (
          <NotLoaded id="gate" onRetry={onRetry} />
        ) : (
          <>
            {isOpen('coa') ? (
              <ChartOfAccountsPanel canEdit={isAdmin} />
            ) : (
              <Locked feature="coa" title={chartText(lang, 'title')} />
            )}
            {isOpen('approval_limits') ? (
              <ApprovalLimitsPanel canEdit={isAdmin} user={actorName} />
            ) : (
              <Locked feature="approval_limits" title={approvalLimitText(lang, 'title')} />
            )}
          </>
        )}
      </PageBody>
    </div>
  )
}

function Locked({ feature, title }: { feature: UnlockRequest['feature']; title: string }) {
  const { lang } = useLanguage()
  return (
    <section
      data-testid={`gate-${feature}`}
      className={`${cardCls} grid min-h-40 place-content-center justify-items-center gap-1 p-4 text-slate-600`}
    >
      <LockKeyhole aria-hidden className="mb-2 size-7 text-slate-400" />
      <h2 className="font-semibold text-slate-900">{title}</h2>
      {refusalText(lang, 'section_locked')}
    </section>
  )
}
