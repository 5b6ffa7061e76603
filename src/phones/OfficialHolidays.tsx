import { useShiftTable } from '../attendance/shiftTables'
import type { MobileHoliday } from '../foundation/backend/schema'
import { listState } from '../foundation/backend/useTenantTable'
import { CrudListScreen } from '../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { diffDays } from '../foundation/text/dates'
import { textOf } from '../foundation/text/numbers'

/** As many days as one holiday can have. */
const LONGEST = 30

/** The days on which nobody has to come, for attendance, pay and the phones. */
export function OfficialHolidays() {
  const { exists, rows, ...source } = useShiftTable('mobile_holidays')
  return (
    <CrudListScreen
      id="mob-holidays"
      title={{ ar: 'الإجازات الرسمية (تظهر في تطبيق الموظفين)', en: 'Official holidays (shown in the employee app)' }}
      newLabel={{ ar: 'إجازة جديدة', en: 'New holiday' }}
      emptyText={{ ar: 'لم تُضف إجازات بعد.', en: 'No holidays yet.' }}
      notEnabled={exists === false}
      sqlFile="20260101003000_30_mobile_holidays.sql"
      {...listState(source)}
      fields={FIELDS}
      validate={({ date_from, date_to }) => {
        const days = date_to ? diffDays(textOf(date_from), textOf(date_to)) + 1 : 1
        return days < 1 || days > LONGEST
          ? {
              ar: 'تأكد من التواريخ: النهاية بعد البداية، وحتى 30 يومًا',
              en: 'Check the dates: the end comes after the start, 30 days at most',
            }
          : null
      }}
      rows={rows}
      columns={COLUMNS}
      searchKeys={['name']}
      exportName="holidays"
      rowActions={[EDIT_ACTION]}
      onSave={(record, holiday) => {
        const entered = { ...record, date_to: record.date_to || record.date_from }
        return holiday ? source.updateRow(holiday.id, entered) : source.insertRow(entered)
      }}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

const FIELDS = [
  { key: 'name', label: { ar: 'اسم الإجازة', en: 'Holiday name' }, required: true },
  { key: 'date_from', label: { ar: 'من', en: 'From' }, type: 'date', required: true },
  { key: 'date_to', label: { ar: 'إلى (فارغ: يوم واحد)', en: 'To (empty: one day)' }, type: 'date' },
] satisfies CrudField<MobileHoliday>[]

const COLUMNS: ReportColumn<MobileHoliday>[] = [
  { key: 'name', label: { ar: 'الإجازة', en: 'Holiday' }, strong: true },
  { key: 'date_from', label: { ar: 'من', en: 'From' }, ltr: true },
  { key: 'date_to', label: { ar: 'إلى', en: 'To' }, ltr: true },
]
