import { LockKeyhole } from 'lucide-react'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { PageBody, PageHeading } from '../../foundation/kit/PageHeading'
import { refusalText } from '../../foundation/kit/refusalTexts'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { ChartOfAccountsPanel } from './ChartOfAccountsPanel'

/** What changes how the books are built. It opens once the platform approved a request for it. */
export function FinanceControlsMount() {
  const { t } = useLanguage()
  const { isAdmin } = useWorkspace()
  const requests = useOptionalTenantTable('unlock_requests')
  const unlocked = requests.rows.some(({ feature, status }) => feature === 'coa' && status === 'approved')
  const { loading, onRetry } = listState(requests)

  return (
    <div data-testid="finance-controls" className="grid grid-cols-1 gap-3">
      <PageHeading title={t('tab_ledger_controls')} />
      <PageBody>
        {unlocked ? (
          <ChartOfAccountsPanel canEdit={isAdmin} />
        ) : loading && requests.exists !== false ? (
          <ScreenLoading />
        ) : onRetry ? (
          <NotLoaded id="gate-coa" onRetry={onRetry} />
        ) : (
          <Locked />
        )}
      </PageBody>
    </div>
  )
}

function Locked() {
  const { lang } = useLanguage()
  return (
    <p
      data-testid="gate-coa"
      className={`${cardCls} grid min-h-56 place-content-center justify-items-center gap-3 text-slate-600`}
    >
      <LockKeyhole aria-hidden className="size-7 text-slate-400" />
      {refusalText(lang, 'section_locked')}
    </p>
  )
}
