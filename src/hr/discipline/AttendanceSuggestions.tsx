/*
 * Proposes violations from the attendance of a chosen period and sends the ticked ones off in one
 * batch. The period drives the fetch; the fetched days and the violations already recorded become
 * suggestions, and each suggestion gets a penalty worked out from the employee's wage and history.
 * The period and the set of unticked references belong to the caller, so they do not depend on
 * this dialog staying mounted. After sending, the figures are fetched again so that the list
 * reflects what has been recorded.
 */
import { type ReactNode, useMemo } from 'react'
import type { Employee, ScheduleItem } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { useGrowing } from '../../foundation/lists/pages/useGrowing'
import { groupBy } from '../../foundation/perList'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import { allowancesTotal } from '../allowances'
import { type Limits, monthlyWageBase, penaltyOf, proposePenalty } from './penaltyRules'
import { disciplineText } from './texts'
import type { ViolationActions } from './violationActions'
import { itemTitle, newViolationRecord } from './violationRecords'
import { attendanceViolationSuggestions, type Suggestion } from './violationSuggestions'

/**
 * Either end may be an empty string while no date is chosen; nothing is suggested until both are
 * filled.
 */
export interface Range {
  from: string
  to: string
}

interface AttendanceSuggestionsProps {
  open: boolean
  onClose: () => void
  employees: readonly Employee[]
  catalog: readonly ScheduleItem[]
  settings: Limits
  range: Range
  setRange: (range: Range) => void
  /** What the viewer took out of the list, by its reference. */
  unticked: ReadonlySet<string>
  /**
   * Receives a complete new set each time, not a single change.
   */
  setUnticked: (unticked: ReadonlySet<string>) => void
  /**
   * Written into each new record as the person who made it.
   */
  actor: string
  /**
   * Gets the records together in one call, and its result becomes the result of the form's save.
   */
  onCreate: ViolationActions['recordAll']
  /** Why nothing can be suggested yet. */
  instead?: ReactNode
}

/** Lateness and absence that attendance shows, to be sent for approval together. */
export function AttendanceSuggestions({ open, onClose, instead, ...list }: AttendanceSuggestionsProps) {
  // The list is a component of its own so that its hooks, the fetch among them, do not run while
  // instead is shown in its place.
  const { lang } = useLanguage()
  return (
    <Modal open={open} wide title={disciplineText(lang, 'sg_title')} onClose={onClose}>
      {instead || <SuggestionList {...list} />}
    </Modal>
  )
}

function SuggestionList(props: Omit<AttendanceSuggestionsProps, 'open' | 'onClose' | 'instead'>) {
  const { employees, catalog, settings, range, setRange, unticked, setUnticked, actor, onCreate } = props
  const { lang, t } = useLanguage()
  // With one date missing, null goes to useFigures in place of the parameters. It also separates
  // two reasons for an empty list: a full period without figures reads as loading, anything else
  // as nothing found.
  const isPeriod = Boolean(range.from && range.to)
  const { figures, failed, retry } = useFigures(
    'attendance_violation_days',
    isPeriod ? { p_from: range.from, p_to: range.to } : null,
  )
  // Limits how many rows are drawn, starting at 100. The blank item at the end of the list carries
  // the ref that asks for more when it comes into view.
  const [shown, showMoreWhenSeen] = useGrowing(100)

  // Recalculated when one of its inputs changes identity, so a caller that builds a new range,
  // employees or catalog on each render would make this run each time.
  const suggestions = useMemo(() => {
    // Before the first answer both lists are empty, which yields no suggestions instead of an
    // error.
    const { days: attendance, recorded: violations } = figures ?? { days: [], recorded: [] }
    return attendanceViolationSuggestions({ attendance, employees, violations, catalog, settings, ...range })
  }, [figures, employees, catalog, settings, range])
  // Everybody's own, because a large company has tens of thousands of records.
  const histories = useMemo(() => groupBy(figures?.recorded ?? [], ({ employee_id }) => employee_id), [figures])
  /** Asked for what is shown or sent: of a month there are thousands. */
  const proposalOf = ({ item, employee, date }: Suggestion) => {
    // The wage base takes in the employee's allowances as well as the settings, and is worked out
    // per suggestion because it depends on the person.
    const monthlyWage = monthlyWageBase(employee, settings, allowancesTotal(employee))
    // Somebody without recorded violations has no group, so an empty history is passed on.
    const history = histories.get(employee.id) ?? []
    return proposePenalty({ item, employee, monthlyWage, history, date, settings })
  }
  // Storing what was taken out makes new suggestions ticked from the start. This runs over the
  // whole list and not just the rows drawn so far: with 250 suggestions, 100 drawn and 2 unticked,
  // the button says 248 and sends 248.
  const ticked = suggestions.filter(({ source_ref }) => !unticked.has(source_ref))

  const tick = ({ source_ref }: Suggestion, isTicked: boolean) => {
    // Works on a copy, because the set belongs to the caller and React would take the same object
    // for no change.
    const next = new Set(unticked)
    // The set holds exclusions, so ticking a box removes the reference and unticking adds it.
    if (isTicked) next.delete(source_ref)
    else next.add(source_ref)
    setUnticked(next)
  }
  // One key selects the end of the range, its label text (suggest_from or suggest_to) and its test
  // id. Changing one end keeps the other.
  const day = (key: keyof Range) => (
    <FieldLabel label={disciplineText(lang, `suggest_${key}`)} className="w-40">
      <DateInput
        data-testid={`sg-${key}`}
        value={range[key]}
        onChange={({ target }) => setRange({ ...range, [key]: target.value })}
      />
    </FieldLabel>
  )
  // The failure notice appears only when there are no figures at all; if an earlier answer is
  // still there, its list stays. Penalties are worked out for the drawn rows while rendering and
  // for the ticked ones on saving, not for the full list in advance.
  return (
    <>
      <div className="flex flex-wrap gap-x-4">
        {day('from')}
        {day('to')}
      </div>
      <Form
        id="sg"
        recordName={null}
        onSave={async () => {
          // The proposals are worked out again here with the same function that fills the rows, so
          // the record carries the penalty the viewer saw. The ticked list and the histories are
          // those of the render in which the form was saved.
          const sent = await onCreate(
            ticked.map(suggestion =>
              newViolationRecord({
                ...suggestion,
                proposal: proposalOf(suggestion),
                by: actor,
                source: 'attendance',
              }),
            ),
          )
          // Opened again, the list holds only what is left.
          await retry()
          // Handed back after the reload, so the form learns the outcome once the list has been
          // asked for anew.
          return sent
        }}
        saveLabel={fillTemplate(disciplineText(lang, 'sg_send'), { n: formatInt(ticked.length) })}
        saveTestId="sg-create"
        incomplete={ticked.length === 0}
      >
        <p className="mb-2 text-slate-600 text-sm">
          {fillTemplate(disciplineText(lang, 'sg_period'), { period: ltr(`${range.from} → ${range.to}`) })}
        </p>
        {failed && !figures ? (
          <NotLoaded id="sg" onRetry={retry} />
        ) : suggestions.length === 0 ? (
          <div data-testid="sg-empty">
            <EmptyNote text={isPeriod && !figures ? t('ss_loading') : disciplineText(lang, 'sg_empty')} />
          </div>
        ) : (
          <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200">
            {suggestions.slice(0, shown).map(suggestion => (
              <li key={suggestion.source_ref}>
                <label className="flex cursor-pointer items-start gap-2.5 px-3 py-2 text-sm leading-5.5">
                  <input
                    type="checkbox"
                    // Kept when the dialog closes, so that there is nothing to lose.
                    form="none"
                    data-testid={`sg-${suggestion.source_ref}`}
                    checked={!unticked.has(suggestion.source_ref)}
                    onChange={({ target }) => tick(suggestion, target.checked)}
                    className="mt-0.75 size-4 shrink-0 cursor-pointer accent-brand"
                  />
                  <span className="min-w-0 grow">
                    <bdi className="font-medium text-slate-900">{suggestion.employee.name}</bdi> ·{' '}
                    {suggestion.item.code} {itemTitle(suggestion.item, lang)}
                    <span className="block text-slate-600 text-xs">
                      <bdi dir="ltr">
                        {suggestion.date} · {suggestion.note}
                      </bdi>
                    </span>
                  </span>
                  <span className="shrink-0 text-slate-700">{penaltyOf(proposalOf(suggestion), lang)}</span>
                </label>
              </li>
            ))}
            {suggestions.length > shown && <li ref={showMoreWhenSeen} className="h-24" />}
          </ul>
        )}
      </Form>
    </>
  )
}
