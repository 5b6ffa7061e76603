/*
 * Renders a button that switches between Arabic and English, as a labelled pill or in a compact
 * form.
 */
import { Languages } from 'lucide-react'
import { iconBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'

export function LanguageToggle({ className = '', compact = false }: { className?: string; compact?: boolean }) {
  const { lang, setLang, t } = useLanguage()
  const look = compact
    ? `${iconBtnCls} font-medium text-sm`
    : 'inline-flex cursor-pointer items-center gap-2 rounded-full border border-brand-line bg-white/80 px-3.5 py-2 font-medium text-brand-dark text-sm transition-colors hover:bg-white'
  // The compact form shows the language that a press leads to: 'EN' while Arabic is on. Where the
  // context offers no setLang, a press does nothing.
  return (
    <button
      type="button"
      data-testid="lang-toggle"
      title="Switch language / تبديل اللغة"
      onClick={() => setLang?.(lang === 'ar' ? 'en' : 'ar')}
      className={`${look} ${className}`}
    >
      {compact ? (
        { ar: 'EN', en: 'ع' }[lang]
      ) : (
        <>
          <Languages aria-hidden className="size-4" />
          {t('lang_toggle')}
        </>
      )}
    </button>
  )
}
