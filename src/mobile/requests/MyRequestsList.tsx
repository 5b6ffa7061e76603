/*
 * Fetches the employee's requests once and shows them under filter buttons, each button with the
 * count of rows it lets through. The rules for what a status means come from requestStatus: isIn
 * sorts the rows, statusOf gives tone and group, standOf the badge text, stepsOf the progress
 * line. The chosen filter is the only state kept here; the rows stay as they were loaded, and a
 * new filter merely picks among them. A tap on the button for a similar request hands the kind up
 * through onAgain, and the parent decides what opens.
 */
import { Check, Clock, X } from 'lucide-react'
import { Fragment, memo, useState } from 'react'
import { isRequestKind, REQUEST_KINDS, type RequestKindKey } from '../../foundation/collaboration/requestKinds'
import { maintenanceKindLabel } from '../../foundation/reference/maintenanceKinds'
import { route, withCodes } from '../../foundation/text/ltr'
import { dayLabel } from '../dayLabel'
import { GrowingList } from '../GrowingList'
import { CARD, InitialsAvatar, LoadFailed, SECONDARY, SkeletonList } from '../pieces'
import { useMobileData } from '../useMobileData'
import { daysText } from '../work/formats'
import { KIND_LOOKS } from './requestKinds'
import { FILTERS, isIn, type MyRequestRow, type Step, standOf, statusOf, stepsOf } from './requestStatus'

/**
 * Keyed by the tone that statusOf gives. The lookup has no fallback, so a new tone needs its
 * classes here as well.
 */
const TONES = {
  warning: 'bg-amber-100 text-amber-950',
  success: 'bg-emerald-100 text-emerald-950',
  failure: 'bg-rose-100 text-rose-950',
  muted: 'bg-slate-100 text-slate-700',
}
/**
 * 24 hours in milliseconds: 24 × 60 × 60 × 1000.
 */
const DAY_MS = 86_400_000

interface MyRequestsListProps {
  /**
   * Gets the kind alone: dates, amount and text of the old request do not go along.
   */
  onAgain: (kind: RequestKindKey) => void
  onAuthFail: () => void
}

/** What became of the employee's requests. */
export function MyRequestsList({ onAgain, onAuthFail }: MyRequestsListProps) {
  const { data, error, reload } = useMobileData<{ items: MyRequestRow[] }>('my_reqs', onAuthFail)
  const [filter, setFilter] = useState<keyof typeof FILTERS>('all')
  // An error is shown only while there is no data; once rows are here, they stay on screen
  // whatever error says.
  if (!data) return error ? <LoadFailed text={error} onRetry={reload} /> : <SkeletonList />
  if (data.items.length === 0) return <p className={`${CARD} text-center`}>لم ترسل أي طلب بعد.</p>
  return (
    <>
      <div className="flex flex-wrap gap-2">
        {(Object.keys(FILTERS) as (keyof typeof FILTERS)[]).map(key => (
          <button
            key={key}
            type="button"
            data-testid={`reqs-${key}`}
            aria-pressed={key === filter}
            onClick={() => setFilter(key)}
            className="min-h-11 rounded-full border border-slate-300 bg-white px-3 text-sm aria-pressed:border-brand aria-pressed:bg-brand aria-pressed:text-white"
          >
            {FILTERS[key]} {data.items.filter(row => isIn(key, row)).length}
          </button>
        ))}
      </div>
      <GrowingList key={filter} rows={data.items.filter(row => isIn(filter, row))}>
        {row => <RequestRow key={row.id} row={row} onAgain={onAgain} />}
      </GrowingList>
    </>
  )
}

/**
 * Takes onAgain from the list's own props, so the two signatures cannot drift apart.
 */
type RequestRowProps = { row: MyRequestRow } & Pick<MyRequestsListProps, 'onAgain'>

/**
 * Memoised so that a tap on a filter does not draw the remaining rows again. That works as long as
 * the row objects and onAgain keep their identity between renders.
 */
const RequestRow = memo(function RequestRow({ row, onAgain }: RequestRowProps) {
  const { id, type, status, at, from, to, amount, remarks } = row
  // A type that phones do not know still gets a row: it borrows the look of an inquiry, is called
  // by row.name or its raw type, and has no button to ask again.
  const known = isRequestKind(type) ? type : null
  const { tone, group } = statusOf(status)
  const maintained = maintenanceKindLabel(row.maintenance_kind ?? '', 'ar')
  // The company's own name for the type wins over the built-in one. An empty maintenance label is
  // filtered out, so no separator is left dangling.
  const name = [row.name || (known ? REQUEST_KINDS[known].name : type), maintained].filter(Boolean).join(' · ')
  // Whole days, rounded down: 36 hours are 1.5 days and give 1, while 20 hours give 0 and show no
  // waiting line. A date that cannot be parsed gives NaN, which fails the >= 1 test and hides the
  // line too.
  const waited = Math.floor((Date.now() - Date.parse(at)) / DAY_MS)
  // Dates, or the places of a trip.
  const period = withCodes(route([from, to === from ? null : to], 'ar'))
  return (
    <li data-testid="req-row" className={`${CARD} grid grid-cols-1 gap-3`}>
      <div className="flex flex-wrap items-center gap-3">
        <InitialsAvatar id={id} {...KIND_LOOKS[known ?? 'inquiry']} />
        <p className="min-w-0 grow basis-32">
          <strong className="block">{name}</strong>
          {row.title && <span className="line-clamp-2 text-sm wrap-break-word">{row.title}</span>}
          <span className="text-sm text-slate-600">
            {[dayLabel(at), period, amount && `${amount} ر.س`].filter(Boolean).join(' · ')}
          </span>
        </p>
        <span className={`shrink-0 rounded-full px-3 py-1 text-xs ${TONES[tone]}`}>{standOf(row)}</span>
      </div>
      <RequestProgressSteps row={row} />
      {group === 'open' && waited >= 1 && (
        <p className="text-sm text-amber-900">بانتظار القرار منذ {daysText(waited)}</p>
      )}
      {row.twice && <p className="text-sm text-amber-900">لك إجازة أخرى في بعض هذه الأيام، ولا يُحسب اليوم مرتين.</p>}
      {remarks && <p className="text-sm wrap-break-word">ملاحظة: {remarks}</p>}
      {known && (
        <button type="button" data-testid="req-again" onClick={() => onAgain(known)} className={SECONDARY}>
          طلب مشابه
        </button>
      )}
    </li>
  )
})

/**
 * The empty name of ahead is deliberate data: the icon of a step without a name is hidden from
 * screen readers.
 */
const STEP_LOOKS: Record<Step, { Icon: typeof Check; look: string; name: string }> = {
  done: { Icon: Check, look: 'bg-emerald-700 text-white', name: 'تم' },
  current: { Icon: Clock, look: 'bg-amber-200 text-amber-950', name: 'جارٍ' },
  failed: { Icon: X, look: 'bg-rose-700 text-white', name: 'مرفوض' },
  ahead: { Icon: Clock, look: 'bg-slate-200 text-slate-600', name: '' },
}

/**
 * Each step but the first is preceded by a bar, coloured by the step it leads to. A request
 * rejected by the department has the steps done, failed, ahead: the first bar is green, the second
 * grey.
 */
function RequestProgressSteps({ row }: { row: MyRequestRow }) {
  return (
    <ol className="flex items-start text-center text-xs">
      {stepsOf(row).map(({ key, name: called, step }, place) => {
        const { Icon, look, name } = STEP_LOOKS[step]
        // A failed step counts as passed because the request did get that far; only its circle
        // turns red.
        const isPassed = step === 'done' || step === 'failed'
        return (
          <Fragment key={key}>
            {place > 0 && (
              <li aria-hidden className={`mt-3 h-0.5 grow ${isPassed ? 'bg-emerald-700' : 'bg-slate-200'}`} />
            )}
            <li data-step={step} className="grid justify-items-center gap-1 px-1">
              <span className={`grid size-6 place-content-center rounded-full ${look}`}>
                <Icon aria-label={name || undefined} aria-hidden={!name} className="size-4" />
              </span>
              {called}
            </li>
          </Fragment>
        )
      })}
    </ol>
  )
}
