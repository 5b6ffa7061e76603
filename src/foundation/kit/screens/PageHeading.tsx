import { Info, type LucideIcon } from 'lucide-react'
import { createContext, type ReactNode, useContext, useLayoutEffect } from 'react'
import { createPortal } from 'react-dom'
import { useLanguage } from '../../text/language'
import { PopupMenu } from '../PopupMenu'
import { iconBtnCls } from '../theme'

const WithinPage = createContext(false)

interface TabHead {
  /** Beside the tabs. */
  place: HTMLElement | null
  /** Hears that the screen has actions of its own, and by the answer that it has them no longer. */
  taken: () => () => void
}

/** The head of a screen that a tab opened: the tab names it already, so only what can be done there needs room. */
export const TabHeadContext = createContext<TabHead | null>(null)

/** The part of a page below its heading: what is headed here is a section of it. */
export const PageBody = ({ children }: { children: ReactNode }) => (
  <TabHeadContext value={null}>
    <WithinPage value>{children}</WithinPage>
  </TabHeadContext>
)

interface PageHeadingProps {
  /** None where the tab that opened the screen names it already. */
  title?: ReactNode
  subtitle?: string
  icon?: LucideIcon
  /** What can be done here. One of the buttons is filled: what most people come for. */
  actions?: ReactNode
}

/** What a screen is for, behind a sign: a line of its own would push the records down. */
function Explanation({ text, className = '' }: { text: string; className?: string }) {
  const { t } = useLanguage()
  return (
    <PopupMenu
      asks
      testId="explanation"
      label={t('about_screen')}
      face={<Info aria-hidden className="size-4" />}
      look={`${iconBtnCls} max-md:-mx-1.5 max-md:-my-1 max-md:size-9! ${className}`}
      note={text}
    />
  )
}

/** What a screen is, and what can be done on it, in one line. */
export function PageHeading({ title, subtitle, icon: Icon, actions }: PageHeadingProps) {
  const section = useContext(WithinPage)
  const head = useContext(TabHeadContext)
  const Title = section ? 'h2' : 'h1'

  const hasActions = Boolean(actions)
  useLayoutEffect(() => (hasActions ? head?.taken() : undefined), [hasActions, head])

  if (head) {
    return (
      <>
        <header className="sr-only">
          {title && <Title>{title}</Title>}
          {subtitle}
        </header>
        {head.place &&
          createPortal(
            <>
              {subtitle && <Explanation text={subtitle} />}
              {actions}
            </>,
            head.place,
          )}
      </>
    )
  }
  return (
    <header className="flex min-h-9 flex-wrap items-center gap-x-3 gap-y-2">
      {Icon && (
        <span className="grid size-9 shrink-0 place-content-center rounded-xl bg-brand-soft text-brand">
          <Icon aria-hidden className="size-5" />
        </span>
      )}
      <div className="flex min-w-0 flex-auto items-baseline gap-3">
        {title && (
          <Title
            className={`min-w-0 font-semibold leading-7 text-slate-900 ${subtitle ? 'shrink-0 max-sm:shrink' : ''} ${section ? 'text-base' : 'text-lg'}`}
          >
            {title}
          </Title>
        )}
        {subtitle && (
          <p title={subtitle} className="w-0 grow truncate text-sm leading-5 text-slate-600 max-xl:sr-only">
            {subtitle}
          </p>
        )}
        {subtitle && <Explanation text={subtitle} className="self-center xl:hidden" />}
      </div>
      {actions && <div className="flex flex-wrap items-center gap-2">{actions}</div>}
    </header>
  )
}
