/*
 * Switches the interface between Arabic and English with one button. Without a setLang from the
 * language context a press does nothing.
 */
import { Languages } from 'lucide-react'
import { useLanguage } from '../../foundation/text/language'

export function LanguageToggle({ className = '', compact = false }: { className?: string; compact?: boolean }) {
  const { lang, setLang, t } = useLanguage()
  // Names the language a press leads to, not the current one: "EN" while Arabic is on. The compact
  // button shows it.
  const short = lang === 'ar' ? 'EN' : 'ع'
  return (
    <button
      type="button"
      data-testid="lang-toggle"
      title="Switch language / تبديل اللغة"
      onClick={() => setLang?.(lang === 'ar' ? 'en' : 'ar')}
      className={`inline-flex cursor-pointer items-center gap-2 rounded-full border border-brand-line bg-white/80 px-3.5 py-2 font-medium text-brand-dark text-sm transition-colors hover:bg-white ${className}`}
    >
      <Languages aria-hidden className="size-4" />
      {compact ? short : t('lang_toggle')}
    </button>
  )
}
