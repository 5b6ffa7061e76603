import type { ReactNode } from 'react'
import { useLanguage } from '../foundation/text/language'

/** One piece under its name, in the language of the page. */
export function Sample({ ar, en, children }: { ar: string; en: string; children: ReactNode }) {
  const { lang } = useLanguage()
  return (
    <div className="min-w-0">
      <p className="mb-2 text-xs font-medium text-slate-500">{lang === 'en' ? en : ar}</p>
      {children}
    </div>
  )
}
