/*
 * Turns the punches of a period into attendance days in two steps. `preview` fetches the punches
 * and renews the stored days; from both, the plans and then the rows are worked out, each marked
 * with what stands in its way. `apply` first gives back the ticked absences, then records the rows
 * that nothing blocks, and closes the preview. Changing the period also drops the preview, so that
 * what is applied belongs to the dates shown.
 */
import { CircleCheck, Eye } from 'lucide-react'
import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { AttDevice, Employee } from '../../foundation/backend/schema'
import { CheckField } from '../../foundation/forms/CheckField'
import { DateInput } from '../../foundation/forms/fields'
import { StepButton } from '../../foundation/forms/StepButton'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { ProgressLine } from '../../foundation/kit/ProgressLine'
import { primaryBtnCls, secondaryBtnCls, tableCls } from '../../foundation/kit/theme'
import { addDays, todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { attendanceDay } from '../attendanceDay'
import { dayState, isMonthLocked } from '../dayStates'
import { GrowingTable } from '../GrowingTable'
import { sheetText } from '../sheet/texts'
import { isByHand, type LinkedPunches, type SentDay } from '../storedDays'
import { attendanceText } from '../texts'
import { useDays } from '../useDays'
import type { ShiftsInForce } from '../useShiftsInForce'
import { formatClock12h } from '../zoneMath'
import { numberOf, planPunchDays } from './planPunchDays'
import { terminalText } from './texts'

/**
 * Names one person's day; the ticks are kept under this key, so setting and looking them up must
 * both use it.
 */
const keyOf = ({ emp, date }: { emp: { id: string }; date: string }) => `${emp.id} ${date}`

/**
 * A day as it is saved, together with the ids of the punches it was made from.
 */
type SentPlan = SentDay & { punches: string[] }

interface PunchProcessProps {
  devices: readonly AttDevice[]
  shifts: ShiftsInForce
}

/** Makes days of what was pressed on the terminals, once somebody has seen them. */
export function PunchProcess({ devices, shifts }: PunchProcessProps) {
  const { lang } = useLanguage()
  const today = todayISO()
  // Runs from the first of the current month to today: on 2026-10-20 that is 2026-10-01 to
  // 2026-10-20.
  const [period, setPeriod] = useState({ from: `${today.slice(0, 7)}-01`, to: today })
  // Null means that nothing has been previewed, which shows the hint; an empty list means that the
  // preview found no punches, which shows that message instead.
  const [numbers, setNumbers] = useState<LinkedPunches[] | null>(null)
  const [progress, setProgress] = useState<{ done: number; total: number } | null>(null)
  const [asking, setAsking] = useState(false)
  /** Deducted absences that are to come back. */
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set())
  // The first night can have begun the day before, and whoever comes before midnight can work the day after.
  const stored = useDays(addDays(-1, new Date(period.from)), addDays(1, new Date(period.to)))

  const { employees, hasLeft, shiftOn, rulesOf, holidays } = shifts
  const { acting, actorName } = useWorkspace()
  const me = acting?.id
  const { days } = stored
  // Planning depends on the stored days as well as on the punches, so it runs again when either is
  // renewed.
  const { plans, unmapped } = useMemo(() => {
    const people = new Map(employees.map(employee => [employee.id, employee]))
    const read = numbers ?? []
    // The punches come grouped by number and are flattened here: each takes over its group's
    // fields, and `at` becomes `punched_at`. A number with 4 punches gives 4 entries.
    const planned = planPunchDays<Employee>({
      punches: read.flatMap(({ punches, ...number }) =>
        punches.map(({ at, ...punch }) => ({ ...number, ...punch, punched_at: at })),
      ),
      maps: new Map(
        read.flatMap(number => {
          // A number without an employee, or with one who isn't among the loaded employees, gets
          // no entry in the map.
          const employee = people.get(number.employee_id ?? '')
          return employee ? [[numberOf(number), employee] as const] : []
        }),
      ),
      tz: Object.fromEntries(devices.map(({ id, tz_offset_min }) => [id, tz_offset_min])),
      shiftOn,
      dayOf: ({ id }, date) => days.get(id)?.get(date),
    })
    // Plans that aren't `fresh` and days after somebody left are dropped here, so they neither
    // show as rows nor count as left over.
    const plans = planned.plans.filter(({ fresh, emp, date }) => fresh && !hasLeft(emp, date))
    return { plans, unmapped: planned.unmappedUsers.length }
  }, [numbers, employees, hasLeft, devices, shiftOn, days])

  const rows = plans.map(plan => {
    const { emp, date } = plan
    const ex = stored.daysOf(emp.id).get(date)
    const locked = isMonthLocked(stored.paid, date, emp.id)
    // People can't apply or excuse their own days here: such rows are kept out of `free` and
    // `deducted` and only carry a note.
    const own = emp.id === me
    // Asks for the day's state without handing over the stored row. The kind 'none' is taken to
    // mean that no holiday, leave or the like accounts for the day, so work was expected.
    const expected = dayState({ shift: shiftOn(emp, date), date, holidays, leaves: stored.leaves, emp }).kind === 'none'
    // An absence can be given back only if it lies in a locked month, isn't one's own, fell on a
    // day when work was expected and hasn't been excused yet. An absence in an open month needs no
    // tick: unless it was entered by hand, it is simply recorded anew through `free`.
    const deducted = locked && !own && expected && ex?.status === 'absent' && ex.excused_by === null
    return { ...plan, ex, conflict: ex !== undefined && isByHand(ex), locked, own, deducted }
  })
  // These are the rows that get recorded. None of them can also be in `excused`, because `free`
  // needs an unlocked month and `deducted` a locked one.
  const free = rows.filter(({ conflict, locked, own }) => !conflict && !locked && !own)
  // Picked from the present rows and not from the ticks alone, so a tick counts only while its row
  // is still a deducted absence.
  const excused = rows.filter(row => row.deducted && ticked.has(keyOf(row)))

  async function preview() {
    setAsking(true)
    // Both are asked for at once and waited for together, so the plans are made against renewed
    // days. Only the answer with the punches is looked at here.
    const [{ data, error }] = await Promise.all([
      supabase.rpc('att_period_punches', { p_from: period.from, p_to: period.to }),
      stored.renew(0),
    ])
    setAsking(false)
    if (error) tellFailure(error)
    // The ticks belonged to the earlier preview and mustn't carry over to the new one.
    setTicked(new Set())
    setNumbers(data)
  }

  /** What a run deducted stays as it was, and the next one gives it back. */
  async function excuse() {
    const days = excused.map(({ emp, date, ids }) => ({ employee_id: emp.id, date, punches: ids }))
    const { data, error } = await supabase.rpc('att_excuse_days', { p_days: days, p_by: actorName })
    if (error) tellFailure(error)
    else showToast(fillCounts(terminalText(lang, 'excused'), { n: data }), 'success')
    // Tells `apply` whether it may go on.
    return !error
  }

  async function apply() {
    // The absences go first, and if that fails nothing is recorded and the preview stays as it is,
    // ticks included.
    if (excused.length > 0 && !(await excuse())) return
    // With nothing but absences to give back, the stored days are renewed and the preview closes
    // without a save.
    if (free.length === 0) {
      await stored.renew(0)
      return setNumbers(null)
    }
    const sent = free.flatMap(({ emp, date, inn, out, device_id, ids, ex }): SentPlan[] => {
      const rules = { shift: shiftOn(emp, date), policy: rulesOf(emp, date) }
      const day = attendanceDay({ ...rules, date, status: 'present', inn, out })
      // A day that `attendanceDay` refuses isn't sent; it isn't among the recorded ones either, so
      // it ends up in the count of those left.
      if (!day.ok) return []
      // For a day that already exists, its version and the reason 'device' go along; for a new one
      // the version is null and the reason undefined. `change` is spread after the computed row,
      // so its values win.
      const change = { employee_id: emp.id, date, version: ex?.version ?? null, edit_reason: ex && 'device' }
      return [{ ...day.row, ...change, source: 'device', device_id, punches: ids }]
    })
    setProgress({ done: 0, total: sent.length })
    const answers = await stored.save(sent, {
      onDone: done => setProgress({ done, total: sent.length }),
      send: (days, p_by) => supabase.rpc('att_record_days', { p_days: days as SentPlan[], p_by }),
    })
    setProgress(null)
    // Without answers the preview stays open, so the same rows can be applied again.
    if (!answers) return
    const recorded = answers.filter(({ saved }) => saved).length
    // Counts what was neither recorded nor excused: of 10 rows with 4 recorded and 1 excused, 5
    // are left. With 0 left, the toast leaves that part out.
    const left = rows.length - recorded - excused.length
    const told = fillCounts(terminalText(lang, 'recorded'), { n: recorded })
    showToast(told + (left > 0 ? fillTemplate(terminalText(lang, 'left'), { n: left }) : ''), 'success')
    setNumbers(null)
  }

  const change = (day: Partial<typeof period>) => {
    setPeriod({ ...period, ...day })
    // The punches were fetched for the earlier dates, so a new preview is needed before anything
    // can be applied.
    setNumbers(null)
  }
  const tick = (day: string, on: boolean) => {
    // React compares state by identity, so the set is copied; changing the old one in place
    // wouldn't draw the tick.
    const next = new Set(ticked)
    if (on) next.add(day)
    else next.delete(day)
    setTicked(next)
  }
  // Only the first reason that fits is shown. One's own day in a locked month says 'own', and a
  // day with a single punch that would also replace a stored one says 'single'.
  const noteOf = ({ locked, conflict, single, ex, own }: (typeof rows)[number]) =>
    own ? 'own' : locked ? 'locked' : conflict ? 'conflict' : single ? 'single' : ex ? 'update' : null

  return (
    <section data-testid="punch-process" className="grid grid-cols-1 gap-3">
      {!numbers && <p className="max-w-prose text-slate-600 text-sm">{terminalText(lang, 'process_hint')}</p>}
      <div className="flex flex-wrap items-center gap-3">
        {(['from', 'to'] as const).map(key => (
          <DateInput
            key={key}
            data-testid={`proc-${key}`}
            aria-label={terminalText(lang, key)}
            value={period[key]}
            clearable={false}
            onChange={({ target }) => change({ [key]: target.value })}
            className="w-38"
          />
        ))}
        <button
          type="button"
          data-testid="proc-preview"
          disabled={asking || progress !== null || shifts.loading}
          onClick={preview}
          className={numbers ? secondaryBtnCls : primaryBtnCls}
        >
          <Eye aria-hidden className="size-4" />
          {terminalText(lang, 'preview')}
        </button>
        {numbers && rows.length > 0 && (
          <StepButton
            testId="proc-apply"
            disabled={free.length + excused.length === 0 || stored.loading || progress !== null}
            onStep={apply}
            look={primaryBtnCls}
          >
            <CircleCheck aria-hidden className="size-4" />
            {terminalText(lang, 'apply')}
          </StepButton>
        )}
        {unmapped > 0 && (
          <p data-testid="proc-unmapped" className="text-amber-800 text-sm">
            {fillCounts(terminalText(lang, 'unmapped'), { n: unmapped })}
          </p>
        )}
        {progress && <ProgressLine {...progress} text={fillTemplate(sheetText(lang, 'saving'), progress)} />}
      </div>
      {numbers && rows.length === 0 && (
        <p className="py-6 text-slate-600 text-sm">{terminalText(lang, 'no_punches')}</p>
      )}
      {rows.length > 0 && (
        <GrowingTable
          headings={[
            ...(['employee', 'date', 'in', 'out'] as const).map(key => attendanceText(lang, key)),
            terminalText(lang, 'note'),
          ]}
          rows={rows}
        >
          {row => {
            const note = noteOf(row)
            // A deducted absence is in a locked month too, but it can be ticked, so it is taken
            // out first and gets amber instead of the rose of rows that stay as they are.
            const stays = !row.deducted && (row.conflict || row.locked || row.own)
            const tint = stays ? 'bg-rose-50' : row.single || row.deducted ? 'bg-amber-50' : undefined
            return (
              <tr key={`${row.emp.id} ${row.date}`} data-testid={`plan-${row.emp.id}-${row.date}`} className={tint}>
                <th scope="row" data-part="name" className={tableCls.cell}>
                  {row.emp.name}{' '}
                  <bdi dir="ltr" className="font-normal text-slate-600 text-xs">
                    #{row.device_user_id}
                  </bdi>
                </th>
                <td data-part="figure" className={tableCls.cell}>
                  <bdi dir="ltr">{row.date}</bdi>
                </td>
                <td data-label={attendanceText(lang, 'in')} className={tableCls.cell}>
                  {formatClock12h(row.inn, lang)}
                </td>
                <td data-label={attendanceText(lang, 'out')} className={tableCls.cell}>
                  {formatClock12h(row.out, lang)}
                </td>
                <td className={`${tableCls.cell} text-slate-600`}>
                  {row.deducted ? (
                    <CheckField
                      testId={`excuse-${row.emp.id}-${row.date}`}
                      label={terminalText(lang, 'was_there')}
                      checked={ticked.has(keyOf(row))}
                      onChange={on => tick(keyOf(row), on)}
                      className="-my-2"
                    />
                  ) : (
                    note && terminalText(lang, note)
                  )}
                </td>
              </tr>
            )
          }}
        </GrowingTable>
      )}
    </section>
  )
}
