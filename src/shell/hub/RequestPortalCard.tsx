import { ArrowUpRight, FilePlus2 } from 'lucide-react'
import { HubArt, HubDataCard } from '../../foundation/collaboration/cards'
import { PORTAL_REQUEST_TYPES, type PortalRequestType } from '../../foundation/collaboration/requestKinds'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { useLanguage } from '../../foundation/text/language'

/** What people ask for most, each one press away. */
export function RequestPortalCard({ onNewRequest }: { onNewRequest: (type: PortalRequestType) => void }) {
  const { t } = useLanguage()
  return (
    <HubDataCard testId="card-portal" title={t('hub_portal')} icon={FilePlus2} about="requests">
      <p className="mb-2 text-slate-600 text-sm">{t('hub_portal_sub')}</p>
      <div className="grid grid-cols-2 gap-2">
        {PORTAL_REQUEST_TYPES.map(type => (
          <button
            key={type}
            type="button"
            data-testid={`portal-${type}`}
            onClick={() => onNewRequest(type)}
            className="relative flex min-h-17 cursor-pointer items-center gap-2 rounded-lg border border-slate-200 p-2 sm:pe-5 text-start text-slate-800 text-sm leading-5 transition-colors hover:border-brand hover:bg-brand-tint xl:max-2xl:pe-2 xl:max-2xl:text-xs xl:max-2xl:leading-4"
          >
            <HubArt name={`requests/${type}`} className="size-10 shrink-0 xl:max-2xl:size-9" />
            <span className="min-w-0 break-words">{typeLabel(t, type)}</span>
            <ArrowUpRight
              aria-hidden
              className="absolute end-1.5 top-1.5 size-3.5 text-slate-400 max-sm:hidden xl:max-2xl:hidden rtl:-scale-x-100"
            />
          </button>
        ))}
      </div>
    </HubDataCard>
  )
}
