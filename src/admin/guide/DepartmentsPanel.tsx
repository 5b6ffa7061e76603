/*
 * Lists the departments as cards that fold, narrowed by a search. The query and the unfolded ids
 * belong to the parent, and each change goes up through a callback and comes back as a prop. For
 * each department the services are worked out from the user's views, then matched against the
 * query and handed to its card.
 */
import { Search } from 'lucide-react'
import type { ViewKey } from '../../foundation/access/views'
import { EmptyState } from '../../foundation/kit/notices/EmptyState'
import type { ScreenHint } from '../../foundation/kit/screens/navHints'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import type { ServiceRequestDraft } from '../serviceRequests/serviceRequest'
import { departmentServices, speaksOf } from './departmentServices'
import { GUIDE_DEPARTMENTS } from './departments'
import { GuideDepartmentCard } from './GuideDepartmentCard'
import { guideText } from './texts'

interface DepartmentsPanelProps {
  allowedViews: readonly string[]
  query: string
  onQuery: (query: string) => void
  /** The departments that the user unfolded; a search shows all it finds unfolded. */
  unfolded: string[]
  /**
   * Gets the whole new list, not just the id that changed.
   */
  onUnfolded: (ids: string[]) => void
  onGo: (view: ViewKey, hint?: ScreenHint) => void
  onAsk: (wish: Pick<ServiceRequestDraft, 'kind' | 'title'>) => void
}

export function DepartmentsPanel(props: DepartmentsPanelProps) {
  const { allowedViews, query, onQuery, unfolded, onUnfolded, onGo, onAsk } = props
  const { lang } = useLanguage()
  // Blanks alone aren't a search, so they don't unfold the cards.
  const searching = query.trim() !== ''
  // The services come before the filter because the search reads them too.
  const found = GUIDE_DEPARTMENTS.map(department => ({
    department,
    services: departmentServices(department, allowedViews),
  })).filter(({ department, services }) => speaksOf(department, services, query))

  function toggle(id: string) {
    // Taking the id out also tells whether it was in: only then is `others` shorter. From
    // `['sales']`, a click on `crm` gives `['sales', 'crm']`, and one on `sales` gives `[]`.
    // During a search the cards are open anyway, so a click can only take an id out, which shows
    // once the query is cleared.
    const others = unfolded.filter(one => one !== id)
    onUnfolded(searching || others.length < unfolded.length ? others : [...others, id])
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <span className="relative">
        <Search aria-hidden className="pointer-events-none absolute inset-y-0 start-3 my-auto size-4 text-slate-500" />
        <input
          type="search"
          data-testid="guide-search"
          value={query}
          aria-label={guideText(lang, 'search')}
          placeholder={guideText(lang, 'search')}
          onChange={event => onQuery(event.target.value)}
          className={`${inputCls} ps-9`}
        />
      </span>
      {found.length === 0 && <EmptyState text={guideText(lang, 'none_found')} />}
      {found.map(({ department, services }) => (
        <GuideDepartmentCard
          key={department.id}
          department={department}
          services={services}
          open={searching || unfolded.includes(department.id)}
          onToggle={() => toggle(department.id)}
          onGo={onGo}
          onAsk={onAsk}
        />
      ))}
    </div>
  )
}
