import { Building2 } from 'lucide-react'
import { iconBtnCls } from '../../foundation/kit/theme'
import type { Lang } from '../../foundation/text/language'
import { navigationText } from '../navigation/texts'
import { useCompanyContext } from './companyContext'

const LOOKS = {
  full: {
    // The search beside it gives way first.
    wrap: 'inline-flex min-w-0 shrink-[0.5] items-center gap-2 text-sm',
    mark: 'inline-flex shrink-0 items-center gap-1.5 text-slate-600 @max-6xl:hidden',
    list: 'min-w-0 max-w-52 truncate rounded-lg border border-slate-300 bg-white px-2 py-1.5 text-slate-800',
  },
  // A phone's header has room for an icon; the list lies over it, unseen until it opens.
  compact: {
    wrap: `${iconBtnCls} relative has-focus-visible:outline-2 has-focus-visible:outline-brand`,
    mark: '',
    list: 'absolute inset-0 opacity-0',
  },
}

/** Lets whoever belongs to several companies choose one; nobody else sees it. */
export function CompanySwitcher({ lang = 'ar', compact = false }: { lang?: Lang; compact?: boolean }) {
  const { status, companies, selectedCompanyId, select } = useCompanyContext()
  if (status !== 'NEEDS_SELECTION' && !(status === 'READY' && companies.length > 1)) return null
  const label = navigationText(lang, 'company')
  const look = compact ? LOOKS.compact : LOOKS.full
  return (
    <label data-testid="company-switcher-wrap" className={look.wrap}>
      <span className={look.mark}>
        <Building2 aria-hidden className={compact ? 'size-5' : 'size-4'} />
        {!compact && label}
      </span>
      <select
        aria-label={label}
        data-testid="company-switcher"
        value={selectedCompanyId ?? ''}
        onChange={({ target }) => select(target.value)}
        className={`cursor-pointer ${look.list}`}
      >
        {status === 'NEEDS_SELECTION' && (
          <option value="" disabled>
            {navigationText(lang, 'choose_company')}
          </option>
        )}
        {companies.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </select>
    </label>
  )
}
