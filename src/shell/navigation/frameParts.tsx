import { ArrowLeft, ArrowRight, LifeBuoy, PanelLeftClose, PanelLeftOpen } from 'lucide-react'
import type { ReactNode } from 'react'
import { iconBtnCls } from '../../foundation/kit/theme'
import { publisherStore, supportWhatsAppLink } from '../../foundation/reference/publisher'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { LEGAL_DOC_KEYS, LEGAL_TITLES } from '../legal/legalTitles'
import { PublisherLine } from '../PublisherLine'

export function SidebarToggle({ collapsed, onToggle }: { collapsed: boolean; onToggle: () => void }) {
  const { t, dir } = useLanguage()
  const label = t(collapsed ? 'nav_expand' : 'nav_collapse')
  const Icon = collapsed ? PanelLeftOpen : PanelLeftClose
  return (
    <button
      type="button"
      data-testid="sidebar-toggle"
      aria-label={label}
      aria-pressed={collapsed}
      title={`${label} (Ctrl+B)`}
      onClick={onToggle}
      className={iconBtnCls}
    >
      <Icon aria-hidden className={`size-5 ${dir === 'rtl' ? '-scale-x-100' : ''}`} />
    </button>
  )
}

interface BackBarProps {
  onBack: () => void
  title: string
  /** Takes the room that is left. */
  children?: ReactNode
}

/** Stands above every screen but the hub. */
export function BackBar({ onBack, title, children }: BackBarProps) {
  const { t, dir } = useLanguage()
  const Arrow = dir === 'rtl' ? ArrowRight : ArrowLeft
  return (
    <nav
      data-testid="back-bar"
      aria-label={t('back_to_desktop')}
      // As high as screens leave room for, also with the larger buttons of fingers.
      className="sticky top-(--frame-top) z-10 flex h-11 items-center gap-3 border-b border-slate-200 bg-white/95 px-4 backdrop-blur-sm"
    >
      <button
        type="button"
        data-testid="back-to-desktop"
        onClick={onBack}
        className="inline-flex shrink-0 cursor-pointer items-center gap-1.5 rounded-lg px-2 py-1 text-sm font-medium text-brand pointer-coarse:py-2 hover:bg-brand-tint"
      >
        <Arrow aria-hidden className="size-4" />
        {t('back_to_desktop')}
      </button>
      {/* A phone has no room for both, and the page begins with its name anyway. */}
      {title && <span className="truncate text-sm text-slate-600 max-lg:has-[+div>*]:hidden">{title}</span>}
      <div className="ms-auto min-w-0 max-w-2xl grow basis-0">{children}</div>
    </nav>
  )
}

export function AppFooter() {
  const { t, lang } = useLanguage()
  const phone = useStore(publisherStore, ({ supportPhone }) => supportPhone)
  return (
    <footer className="grid justify-items-center gap-2 border-t border-slate-200 px-4 py-5 text-center text-xs text-slate-600">
      <div>
        <p>{t('brand_footer_line')}</p>
        <PublisherLine className="mt-1" />
      </div>
      <a
        href={supportWhatsAppLink()}
        target="_blank"
        rel="noopener noreferrer"
        className="inline-flex items-center gap-1.5 pointer-coarse:py-2 hover:text-brand"
      >
        <LifeBuoy aria-hidden className="size-3.5" />
        {t('footer_support_label')}: <bdi dir="ltr">{phone}</bdi>
      </a>
      <nav data-testid="footer-legal" className="flex flex-wrap justify-center gap-x-4">
        {LEGAL_DOC_KEYS.map(key => (
          <a
            key={key}
            data-testid={`footer-legal-${key}`}
            href={`#/legal/${key}`}
            target="_blank"
            rel="noopener noreferrer"
            className="py-1 pointer-coarse:py-2.5 hover:text-brand hover:underline"
          >
            {LEGAL_TITLES[key][lang]}
          </a>
        ))}
      </nav>
    </footer>
  )
}
