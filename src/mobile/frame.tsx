import { House, LayoutGrid, type LucideIcon, MessageCircle, User } from 'lucide-react'
import { BrandLogo } from '../foundation/kit/brand'
import type { EmployeeHome } from './employeeHome'
import { HeaderClock } from './HeaderClock'

export type Tab = 'home' | 'svc' | 'msg' | 'me'

const TABS: Record<Tab, { label: string; Icon: LucideIcon; newsOf?: (home: EmployeeHome) => number }> = {
  home: { label: 'الرئيسية', Icon: House },
  svc: {
    label: 'الخدمات',
    Icon: LayoutGrid,
    newsOf: ({ feed }) => Object.values(feed ?? {}).reduce((sum, count) => sum + count, 0),
  },
  msg: { label: 'الرسائل', Icon: MessageCircle, newsOf: ({ unread }) => unread ?? 0 },
  me: { label: 'حسابي', Icon: User },
}

export function Header({ home, photo }: { home: EmployeeHome | null; photo: string | null }) {
  const about = home ? [home.job_title, home.code].filter(Boolean).join(' · ') : 'الحضور والمراسلات والطلبات'
  return (
    <header className="space-y-3 bg-white p-4 pt-[max(1rem,env(safe-area-inset-top))] shadow-sm">
      <BrandLogo h={26} tone="dark" />
      <div className="flex flex-wrap items-center gap-3">
        <img
          src={(home && photo) || '/m/icons/navo-192-v4.png'}
          alt=""
          className={`size-11 object-cover ${home && photo ? 'rounded-full' : 'rounded-xl'}`}
        />
        <div className="min-w-0 grow basis-36">
          <h1 className="truncate font-semibold">{home ? `مرحبًا، ${home.name}` : 'نافو — تطبيق الموظف'}</h1>
          <p className="truncate text-sm text-slate-600">{about}</p>
        </div>
        {home && <HeaderClock />}
      </div>
    </header>
  )
}

interface NavigationProps {
  tab: Tab
  home: EmployeeHome
  onChoose: (tab: Tab) => void
}

export const Navigation = ({ tab, home, onChoose }: NavigationProps) => (
  <nav className="sticky bottom-0 z-10 grid grid-cols-4 border-t border-slate-200 bg-white pb-[env(safe-area-inset-bottom)]">
    {(Object.keys(TABS) as Tab[]).map(key => {
      const { label, Icon, newsOf } = TABS[key]
      const news = newsOf?.(home) ?? 0
      return (
        <button
          key={key}
          type="button"
          data-testid={`tab-${key}`}
          aria-current={tab === key ? 'page' : undefined}
          onClick={() => onChoose(key)}
          className={`relative grid min-w-0 justify-items-center gap-1 py-2.5 text-xs ${tab === key ? 'font-semibold text-brand' : 'text-slate-600'}`}
        >
          <Icon aria-hidden className="size-5" />
          <span className="max-w-full truncate px-1">{label}</span>
          {news > 0 && <NewsCount count={news} />}
        </button>
      )
    })}
  </nav>
)

/** How much is new behind a button. */
export const NewsCount = ({ count }: { count: number }) => (
  <span
    data-testid="news"
    className="absolute start-[calc(50%+0.25rem)] top-1 min-w-5 rounded-full bg-rose-700 px-1 text-center text-xs leading-5 font-semibold text-white"
  >
    {count}
  </span>
)
