import { Building2 } from 'lucide-react'
import { useCompanyContext } from './companyContext'

const TEXTS = {
  ar: { label: 'الشركة', placeholder: 'اختر الشركة…' },
  en: { label: 'Company', placeholder: 'Select company…' },
}

/** Lets whoever belongs to several companies choose one; nobody else sees it. */
export function CompanySwitcher({ lang = 'ar', compact = false }: { lang?: string; compact?: boolean }) {
  const { status, companies, selectedCompanyId, select } = useCompanyContext()
  if (status !== 'NEEDS_SELECTION' && !(status === 'READY' && companies.length > 1)) return null
  const { label, placeholder } = TEXTS[lang === 'ar' ? 'ar' : 'en']
  return (
    <label data-testid="company-switcher-wrap" className="inline-flex min-w-0 items-center gap-2 text-sm">
      {!compact && (
        <span className="inline-flex shrink-0 items-center gap-1.5 text-slate-600 @max-5xl:hidden">
          <Building2 aria-hidden className="size-4" />
          {label}
        </span>
      )}
      <select
        aria-label={label}
        data-testid="company-switcher"
        value={selectedCompanyId ?? ''}
        onChange={({ target }) => select(target.value)}
        className={`cursor-pointer truncate rounded-lg border border-slate-300 bg-white px-2 py-1.5 text-slate-800 ${compact ? 'min-w-0 max-w-32' : 'min-w-24 max-w-52'}`}
      >
        {status === 'NEEDS_SELECTION' && (
          <option value="" disabled>
            {placeholder}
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
