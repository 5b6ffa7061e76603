/*
 * Lists the seasons that have their own working hours and lets a user add, change, switch off or
 * delete them. Rows come from `work_ramadan_periods`, and each gets a `shifts` text made from its
 * `shift_ids`, because the form picks shifts through one text value. Saving goes the other way:
 * `validate` refuses bad input, and `onSave` turns typed times into clock values and the text back
 * into a list of ids. Fields and columns are built from the same list of shifts, so the form and
 * the table name a shift alike.
 */
import { CalendarCheck, CalendarRange } from 'lucide-react'
import { useMemo } from 'react'
import type { SeasonalPeriod, WorkShift } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type StatusTable, statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, textOf } from '../../foundation/text/numbers'
import { hoursText, isWholeNumber, NOT_MINUTES, registerActions, SQL_SEASONS } from '../registers'
import { useShiftTable } from '../shiftTables'
import { parseClockText } from '../zoneMath'
import {
  PERIOD_FAULTS,
  type PeriodStatus,
  periodStatus,
  seasonalPeriodIssues,
  shiftsThrownTogether,
} from './seasonalPeriod'
import { policyText } from './texts'

/**
 * `shifts` is derived from `shift_ids` and is no column of its own: the ids a and b read as `a/b`,
 * while null and an empty list both give the blank choice.
 */
interface ListedPeriod extends SeasonalPeriod {
  /** Its shifts as the form chooses them; none for all. */
  shifts: string
}

const STATUSES: StatusTable<PeriodStatus> = {
  live: { ar: 'سارية الآن', en: 'Live', tone: 'good' },
  upcoming: { ar: 'قادمة', en: 'Upcoming', tone: 'info' },
  past: { ar: 'منتهية', en: 'Past', tone: 'none' },
  off: { ar: 'موقوفة', en: 'Off', tone: 'none' },
}

/** Weeks with other hours, above all Ramadan. */
export function SeasonalHoursPanel() {
  const { lang } = useLanguage()
  // One date serves the tile and the status column, so both judge a period by the same day.
  // `periodStatus` compares it as text with the dates of the period, so it must keep their
  // year-month-day form.
  const today = todayISO()
  const { exists, rows: periods, ...source } = useShiftTable('work_ramadan_periods')
  const { rows: shifts } = useShiftTable('work_shifts')

  // The row is copied, so the loaded periods stay as they came. `onSave` splits on the same
  // separator, so the two must change together.
  const listed = useMemo(
    () => periods.map(period => ({ ...period, shifts: (period.shift_ids ?? []).join(SEPARATOR) })),
    [periods],
  )
  const fields = useMemo(() => periodFields(shifts, lang), [shifts, lang])
  // `today` is a dependency because the status column closes over it; the first render after
  // midnight builds the columns anew and moves periods on.
  const columns = useMemo(() => periodColumns(shifts, today, lang), [shifts, today, lang])

  // The screen is marked as not enabled just when `exists` is exactly false, so a state that is
  // not yet known does not count as a missing table. The first tile counts every loaded period,
  // those switched off included; the second leaves those out through `periodStatus`.
  return (
    <CrudListScreen
      id="ramadan"
      title={{ ar: 'دوام رمضان والمواسم', en: 'Ramadan & seasonal hours' }}
      subtitle={{
        ar: 'حدّد الفترة وساعات الدوام اليومية (يُحسب وقت النهاية من بداية الوردية)، أو اكتب وقت البداية والنهاية. تُدخل التواريخ كل سنة، ويعرض تطبيق الموظف الدوام الجديد تلقائيًا.',
        en: 'Set a date range and daily hours (the end time is computed from the shift start), or type start/end times. You enter the dates each year. The employee app shows the new hours automatically.',
      }}
      belongs={{
        ar: 'أدخل أيام رمضان لتُحسب ساعاته المخفّضة تلقائياً.',
        en: 'Enter the days of Ramadan, and its shorter hours count by themselves.',
      }}
      newLabel={{ ar: 'فترة جديدة', en: 'New period' }}
      notEnabled={exists === false}
      sqlFile={SQL_SEASONS}
      {...listState(source)}
      kpis={[
        { id: 'all', icon: CalendarRange, label: policyText(lang, 'periods'), value: formatInt(periods.length) },
        {
          id: 'live',
          icon: CalendarCheck,
          label: policyText(lang, 'live_today'),
          value: formatInt(periods.filter(period => periodStatus(period, today) === 'live').length),
        },
      ]}
      fields={fields}
      validate={values => {
        // The season's own rules come first, so a wrong date is told before a wrong break. A break
        // of 7.5 or -5 is refused.
        const issue = seasonalPeriodIssues(values)
        if (issue) return PERIOD_FAULTS[issue]
        return isWholeNumber(values.break_minutes) ? null : NOT_MINUTES
      }}
      rows={listed}
      columns={columns}
      searchKeys={['name']}
      exportName="ramadan-periods"
      rowActions={registerActions(source.updateRow, ({ name }: ListedPeriod) => name)}
      onSave={(record, period, { shifts: chosen }) => {
        // Times may be typed loosely, such as `3pm`, so they are parsed again here and an empty
        // one is stored as null. A choice of `a/b` becomes two ids; no choice becomes null, which
        // stands for all shifts.
        const entered = {
          ...record,
          start_time: parseClockText(record.start_time) || null,
          end_time: parseClockText(record.end_time) || null,
          break_minutes: record.break_minutes ?? 0,
          shift_ids: chosen ? textOf(chosen).split(SEPARATOR) : null,
        }
        // Only a new period is set active here. An update adds no `active`, so editing a season
        // that was switched off does not bring it back.
        return period ? source.updateRow(period.id, entered) : source.insertRow({ ...entered, active: true })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

/** Between the ids of several shifts in one choice; no id holds it. */
const SEPARATOR = '/'

/**
 * An id that is not among the given shifts reads as a dash, so names keep the order and number of
 * the ids even while the list of shifts is still empty.
 */
const namesOf = (ids: readonly string[], shifts: WorkShift[], lang: Lang): string =>
  joinNames(
    ids.map(id => shifts.find(shift => shift.id === id)?.name ?? '—'),
    lang,
  )

/**
 * The select offers one shift or all of them, so a value such as `a/b` matches no option and gets
 * its words from `nameOf`. `shifts` is marked as not stored because `onSave` writes `shift_ids` in
 * its place.
 */
const periodFields = (shifts: WorkShift[], lang: Lang) =>
  [
    { key: 'name', label: { ar: 'الاسم (مثال: رمضان 1448)', en: 'Name' }, required: true },
    { key: 'date_from', label: { ar: 'من تاريخ', en: 'From' }, type: 'date', required: true },
    { key: 'date_to', label: { ar: 'إلى تاريخ', en: 'To' }, type: 'date', required: true },
    { key: 'daily_hours', label: { ar: 'ساعات الدوام اليومية', en: 'Daily hours' }, type: 'number', default: 6 },
    {
      key: 'start_time',
      label: { ar: 'بداية الدوام (اختياري، مثال 8:00 ص)', en: 'Start (optional, e.g. 8:00 AM)' },
    },
    { key: 'end_time', label: { ar: 'نهاية الدوام (اختياري، مثال 3:00 م)', en: 'End (optional, e.g. 3:00 PM)' } },
    { key: 'break_minutes', label: { ar: 'فترة الراحة (دقيقة)', en: 'Break (min)' }, type: 'number', default: 0 },
    {
      key: 'shifts',
      stored: false,
      label: { ar: 'تنطبق على', en: 'Applies to' },
      type: 'select',
      options: [{ v: '', l: policyText(lang, 'all_shifts') }, ...shifts.map(({ id, name }) => ({ v: id, l: name }))],
      // A season of several shifts keeps them while nobody chooses anew.
      nameOf: chosen => namesOf(chosen.split(SEPARATOR), shifts, lang),
      // Returns a question, not a fault. With shifts from 08:00 and 22:00, a season for all that
      // starts at 10:00 asks and names both; one that sets just daily hours gives null.
      asks(values) {
        const together = shiftsThrownTogether(values, shifts).map(({ name }) => name)
        return together.length > 0
          ? fillTemplate(policyText(lang, 'one_time_for_all'), { shifts: joinNames(together, lang) })
          : null
      },
    },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<ListedPeriod>[]

const periodColumns = (shifts: WorkShift[], today: string, lang: Lang): ReportColumn<ListedPeriod>[] => [
  { key: 'name', label: { ar: 'الفترة', en: 'Period' }, strong: true },
  {
    key: 'date_from',
    label: { ar: 'التاريخ', en: 'Dates' },
    ltr: true,
    text: ({ date_from, date_to }) => `${date_from} → ${date_to}`,
  },
  {
    key: 'hours',
    label: { ar: 'الدوام', en: 'Hours' },
    // The end time decides which form is shown: without it the row tells its daily hours, even if
    // a start was entered. A missing number reads as 6, the same as the default of the form.
    text: ({ start_time, end_time, daily_hours }) =>
      end_time ? hoursText(start_time, end_time, lang) : fillCounts(policyText(lang, 'hours'), { n: daily_hours ?? 6 }),
  },
  {
    key: 'shifts',
    label: { ar: 'تنطبق على', en: 'Applies to' },
    text: ({ shift_ids }) => (shift_ids?.length ? namesOf(shift_ids, shifts, lang) : policyText(lang, 'all_shifts')),
  },
  statusColumn(STATUSES, lang, period => periodStatus(period, today)),
]
