import type { LucideIcon } from 'lucide-react'
import { createContext, type ReactNode, useContext } from 'react'

const WithinPage = createContext(false)

/** The part of a page below its heading: what is headed here is a section of it. */
export const PageBody = ({ children }: { children: ReactNode }) => <WithinPage value>{children}</WithinPage>

interface PageHeadingProps {
  /** None where the tab that opened the screen names it already. */
  title?: ReactNode
  subtitle?: string
  icon?: LucideIcon
  /** What can be done here. One of the buttons is filled: what most people come for. */
  actions?: ReactNode
}

/** What a screen is, and what can be done on it. */
export function PageHeading({ title, subtitle, icon: Icon, actions }: PageHeadingProps) {
  const section = useContext(WithinPage)
  const Title = section ? 'h2' : 'h1'
  return (
    <header className="flex flex-wrap items-center gap-3">
      {Icon && (
        <span className="grid size-10 shrink-0 place-content-center rounded-xl bg-brand-soft text-brand">
          <Icon aria-hidden className="size-5.5" />
        </span>
      )}
      <div className={`min-w-0 flex-1 ${subtitle ? 'basis-48' : 'basis-auto'}`}>
        {title && (
          <Title className={`font-semibold leading-7 text-slate-900 ${section ? 'text-base' : 'text-xl'}`}>
            {title}
          </Title>
        )}
        {subtitle && <p className="text-sm leading-5 text-slate-600 max-xl:hidden">{subtitle}</p>}
      </div>
      {actions && <div className="flex flex-wrap items-center gap-2">{actions}</div>}
    </header>
  )
}
