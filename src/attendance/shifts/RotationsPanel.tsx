import { useMemo } from 'react'
import type { ShiftRotation, WorkShift } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { SQL_SCOPES, shiftChoice } from '../registers'
import { useShiftTable } from '../shiftTables'
import { rotationDays, rotationFault, rotationText } from './assignmentRules'
import { shiftText } from './texts'

/** Cycles of shifts and days of rest, for guards and whoever works around the clock. */
export function RotationsPanel() {
  const { lang } = useLanguage()
  const { exists, rows: rotations, ...source } = useShiftTable('shift_rotations')
  const { rows: shifts } = useShiftTable('work_shifts')
  const { rows: assignments } = useShiftTable('shift_assignments')
  const fields = useMemo(() => rotationFields(shifts, lang), [shifts, lang])
  const columns = useMemo(() => rotationColumns(shifts, lang), [shifts, lang])

  return (
    <CrudListScreen
      id="rotations"
      title={{ ar: 'المناوبات الدورية', en: 'Rotating shifts' }}
      subtitle={{
        ar: 'للحراسة والتغطية المستمرة: عرّف دورة تتكرر، مثل يومين صباحي ثم يومين ليلي ثم يومين راحة. ثم عيّنها في «تعيين الورديات» وغيّر إزاحة كل موظف ليبدأ من موضع مختلف في الدورة.',
        en: 'For guards and round-the-clock cover: define a repeating cycle such as 2 days morning, 2 days night, 2 days rest. Assign it in "Shift assignments" and set each person\'s offset to start at a different point of the cycle.',
      }}
      belongs={{
        ar: 'رتّب الورديات التي تتناوب، مثل الحراسة ليلاً ونهاراً.',
        en: 'Put shifts that take turns in order, such as guards by day and night.',
      }}
      newLabel={{ ar: 'مناوبة جديدة', en: 'New rotation' }}
      notEnabled={exists === false}
      sqlFile={SQL_SCOPES}
      {...listState(source)}
      fields={fields}
      validate={({ steps }) => rotationFault(steps)}
      rows={rotations}
      columns={columns}
      searchKeys={['name']}
      exportName="shift-rotations"
      rowActions={[EDIT_ACTION]}
      onSave={({ steps, ...record }, rotation) => {
        const entered = { ...record, steps: steps.map(({ shift_id, days }) => ({ shift_id: shift_id || null, days })) }
        return rotation ? source.updateRow(rotation.id, entered) : source.insertRow({ ...entered, active: true })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
      canDelete={({ id }) => !assignments.some(({ rotation_id }) => rotation_id === id)}
    />
  )
}

const rotationFields = (shifts: WorkShift[], lang: Lang) =>
  [
    { key: 'name', label: { ar: 'اسم المناوبة', en: 'Name' }, required: true },
    {
      key: 'steps',
      type: 'lines',
      required: true,
      label: { ar: 'خطوات الدورة', en: 'Cycle steps' },
      cols: [
        {
          key: 'shift_id',
          type: 'select',
          label: { ar: 'الوردية', en: 'Shift' },
          options: [
            { v: '', l: shiftText(lang, 'rest') },
            ...shifts.map(shift => ({ v: shift.id, l: shiftChoice(shift, lang) })),
          ],
        },
        { key: 'days', type: 'number', default: 1, label: { ar: 'عدد الأيام', en: 'Days' } },
      ],
    },
    { key: 'notes', type: 'textarea', label: { ar: 'ملاحظات', en: 'Notes' } },
  ] satisfies CrudField<ShiftRotation>[]

const rotationColumns = (shifts: WorkShift[], lang: Lang): ReportColumn<ShiftRotation>[] => [
  { key: 'name', label: { ar: 'المناوبة', en: 'Rotation' }, strong: true },
  {
    key: 'steps',
    label: { ar: 'الدورة', en: 'Cycle' },
    text: rotation => rotationText(rotation, shifts, lang),
    // The first shift comes first, whichever language its name is in.
    render: rotation => <span dir={lang === 'ar' ? 'rtl' : 'ltr'}>{rotationText(rotation, shifts, lang)}</span>,
  },
  { key: 'length', label: { ar: 'طول الدورة (يوم)', en: 'Cycle (days)' }, type: 'num', value: rotationDays },
]
