/*
 * Draws the quick actions in three arrangements: the results of a search, one department in full,
 * and a home page of chips and department cards. None of them builds a row itself: the caller
 * hands in a function that does, and ActionRow is the row it can return, with lock, favourite and
 * Enter state passed in from outside. Nothing here keeps state of its own; apart from the
 * language, what is shown comes from props, and clicks go back through callbacks. Every button
 * carries data-qa-item, so the whole set can be picked out of the DOM in the order in which it
 * stands on the page.
 */
import { ArrowLeft, ArrowRight, History, Lock, type LucideIcon, Star } from 'lucide-react'
import type { ReactNode } from 'react'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { QUICK_ACTION_CATALOGUE, type QuickAction, type QuickDepartment } from './quickActions'
import { quickAccessText } from './texts'

/** How many actions of a department stand on the first page. */
const CARD_ACTIONS = 4

/**
 * Filters the whole catalogue on each call and keeps its order, so the order in the catalogue
 * decides what a card or a section shows first. A department that no action names gives an empty
 * list, not an error.
 */
export const ofDepartment = ({ id }: QuickDepartment) => QUICK_ACTION_CATALOGUE.filter(({ dept }) => dept === id)

/**
 * The lists put what this returns straight into a mapped array without adding a key, so the
 * returned element has to bring its own, such as the action's id. The second argument asks for the
 * roomier row with the hint under the name.
 */
type DrawRow = (action: QuickAction, large: boolean) => ReactNode

/**
 * Shows the actions in the order given, each as a large row. With none, the message takes the full
 * width of the grid, and role="status" lets a screen reader announce it while the focus stays
 * where it is.
 */
export function QuickResults({ actions, row }: { actions: readonly QuickAction[]; row: DrawRow }) {
  const { lang } = useLanguage()
  return (
    <div data-testid="qa-results" className="grid gap-1 sm:grid-cols-2">
      {actions.map(action => row(action, true))}
      {actions.length === 0 && (
        <p role="status" data-testid="qa-empty" className="col-span-full py-8 text-center text-sm text-slate-600">
          {quickAccessText(lang, 'empty')}
        </p>
      )}
    </div>
  )
}

interface QuickDepartmentViewProps {
  department: QuickDepartment
  /**
   * Called with large set to true in this view, as there is room for the hints here.
   */
  row: DrawRow
  onBack: () => void
}

/**
 * Shows all actions of one department, locked ones included, in two sections. Unlike the card on
 * the home page it neither cuts the list nor moves the locked ones to the end.
 */
export function QuickDepartmentView({ department, row, onBack }: QuickDepartmentViewProps) {
  const { lang, dir } = useLanguage()
  // Back points to where the line begins: to the right in a right-to-left language, to the left
  // otherwise.
  const Back = dir === 'rtl' ? ArrowRight : ArrowLeft
  return (
    <div data-testid={`qa-dept-${department.id}`}>
      <button
        type="button"
        data-testid="qa-back"
        data-qa-item
        onClick={onBack}
        className="inline-flex cursor-pointer items-center gap-1.5 rounded-lg px-2 py-1 text-sm text-brand hover:bg-brand-tint"
      >
        <Back aria-hidden className="size-4" />
        {quickAccessText(lang, 'back')}
      </button>
      <h3 className="flex items-center gap-2 px-2 pt-2 font-semibold text-slate-900">
        <department.icon aria-hidden className="size-4.5 shrink-0 text-brand" />
        {department[lang]}
      </h3>
      {(['new', 'daily'] as const).map(sec => {
        // The array above fixes the order, "new" before "daily", whatever the catalogue mixes. An
        // action with any other sec would appear in neither section.
        const actions = ofDepartment(department).filter(action => action.sec === sec)
        // Leaves the heading out together with its list, so that no title stands above nothing.
        if (actions.length === 0) return null
        return (
          <section key={sec} data-testid={`qa-sec-${sec}`} className="mt-3">
            <h4 className="px-2 pb-1 text-xs font-medium text-slate-600">
              {quickAccessText(lang, sec === 'new' ? 'fresh' : 'daily')}
            </h4>
            <div className="grid gap-1 sm:grid-cols-2">{actions.map(action => row(action, true))}</div>
          </section>
        )
      })}
    </div>
  )
}

interface QuickHomeProps {
  /**
   * Drawn in the order given; an empty list removes the whole block with its title.
   */
  favourites: QuickAction[]
  recent: QuickAction[]
  departments: readonly QuickDepartment[]
  /**
   * Handed directly to Array.filter by the card, which also passes an index and the array. An
   * implementation has to go by its first argument alone.
   */
  locked: (action: QuickAction) => boolean
  row: DrawRow
  onRun: (action: QuickAction) => void
  /**
   * Gets the id, not the department, so the caller has to look the department up before it can
   * draw QuickDepartmentView.
   */
  onDepartment: (id: string) => void
}

/** What somebody likes and used last, and the first actions of each department. */
export function QuickHome({ favourites, recent, departments, locked, row, onRun, onDepartment }: QuickHomeProps) {
  // The three blocks are decided independently. Empty favourites or recent actions simply vanish,
  // while an empty list of departments is replaced by a message, which can therefore stand below
  // chips.
  const { lang } = useLanguage()
  return (
    <div className="grid gap-5">
      {favourites.length > 0 && (
        <Chips
          testId="qa-favs"
          icon={Star}
          title={quickAccessText(lang, 'favs')}
          chipId="qa-chip"
          actions={favourites}
          onRun={onRun}
          starred
        />
      )}
      {recent.length > 0 && (
        <Chips
          testId="qa-recent"
          icon={History}
          title={quickAccessText(lang, 'recent')}
          chipId="qa-rec"
          actions={recent}
          onRun={onRun}
        />
      )}
      {departments.length === 0 ? (
        <p data-testid="qa-none" className="py-8 text-center text-sm text-slate-600">
          {quickAccessText(lang, 'none')}
        </p>
      ) : (
        <div data-testid="qa-depts" className="grid gap-3 sm:grid-cols-2">
          {departments.map(department => (
            <DepartmentCard
              key={department.id}
              department={department}
              locked={locked}
              row={row}
              onAll={() => onDepartment(department.id)}
            />
          ))}
        </div>
      )}
    </div>
  )
}

/**
 * Borrows both types from the home page, which passes them through unchanged, so a change of
 * signature there reaches the card too.
 */
interface DepartmentCardProps extends Pick<QuickHomeProps, 'locked' | 'row'> {
  department: QuickDepartment
  onAll: () => void
}

function DepartmentCard({ department, locked, row, onAll }: DepartmentCardProps) {
  const { lang } = useLanguage()
  const actions = ofDepartment(department)
  // Brings the actions that can be run to the front before the cut, while each group keeps the
  // order of the catalogue. With six actions a to f, of which a and c are locked, this gives b, d,
  // e, f, a, c, and the card shows b, d, e, f. With only two allowed, two locked ones fill the
  // remaining places.
  const allowedFirst = [...actions.filter(action => !locked(action)), ...actions.filter(locked)]
  return (
    <section data-testid={`qa-card-${department.id}`} className="rounded-xl border border-slate-200 p-2">
      <h3 className="flex items-center gap-2 px-2 pb-1 text-sm font-semibold text-slate-900">
        <department.icon aria-hidden className="size-4 shrink-0 text-brand" />
        <span className="grow truncate">{department[lang]}</span>
        <button
          type="button"
          data-testid={`qa-all-${department.id}`}
          data-qa-item
          onClick={onAll}
          className="shrink-0 cursor-pointer rounded px-1.5 py-0.5 text-xs font-medium text-brand pointer-coarse:py-2 hover:bg-brand-tint"
        >
          {quickAccessText(lang, 'all')}
        </button>
      </h3>
      {allowedFirst.slice(0, CARD_ACTIONS).map(action => row(action, false))}
    </section>
  )
}

interface ChipsProps {
  testId: string
  /**
   * Prefix of each chip's test id. An action can be both a favourite and a recent one, and the
   * different prefixes keep its two chips apart.
   */
  chipId: string
  icon: LucideIcon
  title: string
  actions: QuickAction[]
  onRun: (action: QuickAction) => void
  starred?: boolean
}

/**
 * Draws a titled row of chips, each of which runs its action at once. It has no notion of a lock,
 * so the caller has to pass actions that may be run. The icon is renamed because JSX takes a
 * lower-case tag for an HTML element.
 */
function Chips({ icon: Icon, testId, chipId, title, actions, onRun, starred = false }: ChipsProps) {
  const { lang } = useLanguage()
  return (
    <section data-testid={testId}>
      <h3 className="flex items-center gap-2 pb-2 text-sm font-medium text-slate-700">
        <Icon aria-hidden className="size-4 text-slate-500" />
        {title}
      </h3>
      <div className="flex flex-wrap gap-2">
        {actions.map(action => (
          <button
            key={action.id}
            type="button"
            data-testid={`${chipId}-${action.id}`}
            data-qa-item
            title={lang === 'en' ? action.den : action.dar}
            onClick={() => onRun(action)}
            className="inline-flex cursor-pointer items-center gap-1.5 rounded-full border border-slate-200 px-3 py-1.5 text-sm text-slate-700 pointer-coarse:py-2 transition-colors hover:border-brand hover:bg-brand-tint hover:text-brand-dark"
          >
            {starred && <Star aria-hidden className="size-3.5 fill-amber-400 text-amber-500" />}
            {action[lang]}
          </button>
        ))}
      </div>
    </section>
  )
}

interface ActionRowProps {
  action: QuickAction
  large: boolean
  /**
   * Takes away the star as well as the click, so a locked action can't be marked or unmarked from
   * its row.
   */
  locked: boolean
  favourite: boolean
  /** What Enter runs. */
  next: boolean
  /**
   * Takes no argument: whoever draws the row binds the action to both callbacks.
   */
  onRun: () => void
  onStar: () => void
}

/**
 * A locked row uses aria-disabled instead of disabled, so it can still take the focus and show the
 * title that explains the lock. The browser doesn't stop clicks on such a button, which is why
 * onClick is removed separately; both have to change together.
 */
export function ActionRow({ action, large, locked, favourite, next, onRun, onStar }: ActionRowProps) {
  const { lang } = useLanguage()
  // Any language but English falls to dar. The hint serves as the tooltip of an unlocked row and,
  // in a large row, also as the second line, where it stays visible even when locked.
  const hint = lang === 'en' ? action.den : action.dar
  return (
    <div
      data-testid={`qa-row-${action.id}`}
      className={`flex items-center rounded-lg ${next ? 'bg-brand-tint' : 'hover:bg-slate-100'}`}
    >
      <button
        type="button"
        data-testid={`qa-act-${action.id}`}
        data-qa-item
        aria-disabled={locked || undefined}
        title={locked ? quickAccessText(lang, 'locked') : hint}
        onClick={locked ? undefined : onRun}
        className={`flex min-w-0 flex-1 items-center gap-2 rounded-lg px-2 text-start text-sm pointer-coarse:py-2.5 ${large ? 'py-2' : 'py-1.5'} ${locked ? 'cursor-not-allowed text-slate-500' : 'cursor-pointer text-slate-800'}`}
      >
        <span className="min-w-0 flex-1">
          <span className="block truncate">{action[lang]}</span>
          {large && <span className="block truncate text-xs text-slate-500">{hint}</span>}
        </span>
        {locked && <Lock aria-hidden className="size-3.5 shrink-0" />}
      </button>
      {!locked && (
        <button
          type="button"
          data-testid={`qa-star-${action.id}`}
          data-qa-item
          aria-label={fillTemplate(quickAccessText(lang, favourite ? 'del' : 'add'), { n: action[lang] })}
          aria-pressed={favourite}
          onClick={onStar}
          className="cursor-pointer rounded-lg p-2 text-slate-500 pointer-coarse:p-3 hover:text-amber-600"
        >
          <Star aria-hidden className={`size-4 ${favourite ? 'fill-amber-400 text-amber-500' : ''}`} />
        </button>
      )}
    </div>
  )
}
