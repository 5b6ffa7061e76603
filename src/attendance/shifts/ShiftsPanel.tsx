import { Clock, Users } from 'lucide-react'
import { useMemo } from 'react'
import type { WorkShift } from '../../foundation/backend/schema'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, oneDecimal } from '../../foundation/text/numbers'
import { hoursText, SQL_SHIFTS } from '../registers'
import { useShiftTable } from '../shiftTables'
import { shiftWindow } from '../workShift'
import { shiftFault, timesOfShift } from './shiftRules'
import { shiftText } from './texts'
import { daysOfPreset, presetOfWorkDays, WORK_DAY_PRESETS, weekdayNames } from './workDays'

interface ListedShift extends WorkShift {
  /** The preset of its work days, or `OWN_DAYS`. */
  days: string
  /** How many assignments name it. */
  assigned: number
}

/** A week that is none of the presets stays as it is while nobody chooses another. */
const OWN_DAYS = 'own'
const SUNDAY_TO_THURSDAY = WORK_DAY_PRESETS.sun_thu.days

/** The shifts that people work: their hours, break and days. */
export function ShiftsPanel() {
  const { lang } = useLanguage()
  const { exists, rows: shifts, ...source } = useShiftTable('work_shifts')
  const { rows: assignments } = useShiftTable('shift_assignments')
  const namesBreak = useTableExists('shift_rotations') !== false

  const listed = useMemo(
    () =>
      shifts.map(shift => ({
        ...shift,
        days: presetOfWorkDays(shift.work_days ?? SUNDAY_TO_THURSDAY) ?? OWN_DAYS,
        assigned: assignments.filter(({ shift_id }) => shift_id === shift.id).length,
      })),
    [shifts, assignments],
  )
  const fields = useMemo(() => shiftFields(namesBreak, lang), [namesBreak, lang])
  const columns = useMemo(() => shiftColumns(lang), [lang])
  const daysOf = (chosen: unknown, shift?: WorkShift) =>
    chosen === OWN_DAYS && shift?.work_days ? shift.work_days : (daysOfPreset(chosen) ?? SUNDAY_TO_THURSDAY)

  return (
    <CrudListScreen
      id="shifts"
      title={{ ar: 'الورديات', en: 'Work shifts' }}
      subtitle={{
        ar: 'عرّف الوردية بوقتها واستراحتها ودقائق السماح، ومنها يُحسب التأخير والانصراف المبكر والإضافي.',
        en: 'Define a shift with its hours, break and grace minutes. Lateness, early leave and overtime are calculated from it.',
      }}
      belongs={{
        ar: 'أدخل أوقات الدوام، ثم عيّنها للموظفين.',
        en: 'Enter the working hours, then assign them to employees.',
      }}
      newLabel={{ ar: 'وردية جديدة', en: 'New shift' }}
      notEnabled={exists === false}
      sqlFile={SQL_SHIFTS}
      {...listState(source)}
      kpis={[
        { id: 'all', icon: Clock, label: shiftText(lang, 'shifts'), value: formatInt(shifts.length) },
        {
          id: 'employees',
          icon: Users,
          label: shiftText(lang, 'on_a_shift'),
          value: formatInt(new Set(assignments.flatMap(({ employee_id }) => employee_id || [])).size),
        },
      ]}
      fields={fields}
      validate={(values, shift) => shiftFault(values, daysOf(values.days, shift))}
      rows={listed}
      columns={columns}
      searchKeys={['name']}
      exportName="work-shifts"
      rowActions={[EDIT_ACTION]}
      onSave={(record, shift, { days }) => {
        const { break_start, break_end, ...times } = timesOfShift(record)
        const entered = {
          name: record.name,
          grace_minutes: record.grace_minutes ?? 0,
          work_days: daysOf(days, shift),
          ...times,
          ...(namesBreak && { break_start, break_end }),
        }
        return shift ? source.updateRow(shift.id, entered) : source.insertRow({ ...entered, active: true })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
      canDelete={({ assigned }) => assigned === 0}
    />
  )
}

const shiftFields = (namesBreak: boolean, lang: Lang) =>
  [
    { key: 'name', label: { ar: 'اسم الوردية', en: 'Name' }, required: true },
    {
      key: 'start_time',
      required: true,
      default: '08:00',
      label: { ar: 'بداية الدوام (مثال 8:00 ص)', en: 'Start (e.g. 8:00 AM)' },
    },
    {
      key: 'end_time',
      required: true,
      default: '17:00',
      label: { ar: 'نهاية الدوام (مثال 5:00 م)', en: 'End (e.g. 5:00 PM)' },
    },
    { key: 'break_minutes', label: { ar: 'فترة الراحة (دقيقة)', en: 'Break (min)' }, type: 'number', default: 60 },
    {
      key: 'break_start',
      hidden: () => !namesBreak,
      label: { ar: 'بداية الاستراحة (اختياري HH:MM)', en: 'Break start (optional HH:MM)' },
    },
    {
      key: 'break_end',
      hidden: () => !namesBreak,
      label: { ar: 'نهاية الاستراحة (اختياري HH:MM)', en: 'Break end (optional HH:MM)' },
    },
    { key: 'grace_minutes', label: { ar: 'دقائق السماح', en: 'Grace (min)' }, type: 'number', default: 10 },
    {
      key: 'days',
      stored: false,
      type: 'select',
      required: true,
      default: 'sun_thu',
      label: { ar: 'أيام العمل', en: 'Work days' },
      options: optionsOf(WORK_DAY_PRESETS),
      nameOf: (_, { work_days }) => (Array.isArray(work_days) ? weekdayNames(work_days, lang) : undefined),
    },
  ] satisfies CrudField<ListedShift>[]

const shiftColumns = (lang: Lang): ReportColumn<ListedShift>[] => [
  { key: 'name', label: { ar: 'الوردية', en: 'Shift' }, strong: true },
  {
    key: 'start_time',
    label: { ar: 'الدوام', en: 'Hours' },
    text: ({ start_time, end_time }) => hoursText(start_time, end_time, lang),
  },
  {
    key: 'net',
    label: { ar: 'ساعات العمل الفعلية', en: 'Net hours' },
    text: shift => {
      const hours = (shiftWindow(shift)?.scheduled ?? 0) / 60
      return fillTemplate(shiftText(lang, 'hours'), { n: oneDecimal(hours) })
    },
  },
  {
    key: 'grace_minutes',
    label: { ar: 'السماح', en: 'Grace' },
    text: ({ grace_minutes }) => fillTemplate(shiftText(lang, 'minutes'), { n: grace_minutes ?? 0 }),
  },
  { key: 'assigned', label: { ar: 'الموظفون', en: 'Employees' }, type: 'num' },
]
