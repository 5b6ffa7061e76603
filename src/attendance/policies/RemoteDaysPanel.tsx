/*
 * Lists the remote-work days that still count and lets human resources grant, change or cancel
 * them. Stored rows get the names of the employee and of whoever granted the day, and
 * CrudListScreen shows and edits the result. Cancelling only marks a row, so the stored rows hold
 * more than the list does: the check for duplicates reads the list, while saving searches the
 * stored rows to take up a cancelled one again.
 */
import { House } from 'lucide-react'
import { useMemo } from 'react'
import type { RemoteDay } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { SQL_SEASONS } from '../registers'
import { policyText } from './texts'

interface ListedDay extends RemoteDay {
  employee_name: string
  /** Who granted it, in words. */
  granted_by: string
}

/** Granted by human resources, and not by a supervisor with his phone. */
const BY_HR = 'HR'

/** Days on which somebody works elsewhere, and checks in without being at a site. */
export function RemoteDaysPanel() {
  const { lang } = useLanguage()
  const today = todayISO()
  // The screen says that the table isn't enabled only where exists is exactly false, so an answer
  // that is still open doesn't count as a missing table.
  const { exists, rows: days, ...source } = useOptionalTenantTable('work_remote_days')
  const { rows: employees } = useSharedTable('employees')

  const listed = useMemo(() => {
    const names = new Map(employees.map(({ id, name }) => [id, name]))
    // approved_by holds either a mark that starts with BY_HR or an employee's id. An id that no
    // employee has is shown as it is.
    const grantedBy = (by: string) => (by.startsWith(BY_HR) ? policyText(lang, 'by_hr') : (names.get(by) ?? by))
    return days
      .filter(({ status }) => status !== 'cancelled')
      .map(day => ({
        ...day,
        employee_name: names.get(day.employee_id) ?? day.employee_id,
        granted_by: grantedBy(day.approved_by ?? ''),
      }))
  }, [days, employees, lang])
  const fields = useMemo(() => dayFields(today), [today])

  // Takes the wanted day first and gives back a test for some or find. Its fields are unknown
  // because the values of a form come in untyped.
  const sameDay = (one: { employee_id?: unknown; date?: unknown }) => (other: RemoteDay) =>
    other.employee_id === one.employee_id && other.date === one.date

  // While a row is edited, validate leaves that row itself out, or saving it with its date
  // unchanged would be refused as a duplicate. Deleting sets the status to cancelled, which takes
  // the row off the list and frees its day for a new grant.
  return (
    <CrudListScreen
      id="remote"
      title={{ ar: 'أيام العمل عن بُعد', en: 'Remote-work days' }}
      subtitle={{
        ar: 'في يوم العمل عن بُعد يسجّل الموظف حضوره وانصرافه دون شرط الموقع، ويُعلَّم السجل بأنه عن بُعد. ويمكن للمشرف منحه من التطبيق أيضًا.',
        en: 'On a remote day the employee checks in and out without the site check and the record is marked remote. A supervisor can also grant it from the app.',
      }}
      belongs={{
        ar: 'من يُمنح يوماً عن بُعد يسجّل حضوره من أي مكان.',
        en: 'Whoever is given a remote day checks in from anywhere.',
      }}
      newLabel={{ ar: 'منح يوم عن بُعد', en: 'Grant remote day' }}
      notEnabled={exists === false}
      sqlFile={SQL_SEASONS}
      {...listState(source)}
      kpis={[
        {
          id: 'upcoming',
          icon: House,
          label: policyText(lang, 'upcoming_days'),
          value: formatInt(listed.filter(({ date }) => date >= today).length),
        },
      ]}
      fields={fields}
      validate={(values, row) =>
        listed.filter(({ id }) => id !== row?.id).some(sameDay(values))
          ? { ar: 'هذا اليوم ممنوح لهذا الموظف بالفعل', en: 'Already granted for this day' }
          : null
      }
      rows={listed}
      columns={COLUMNS}
      searchKeys={['employee_name']}
      exportName="remote-days"
      rowActions={[EDIT_ACTION]}
      onSave={({ employee_name, ...record }, row) => {
        // The employee's name is joined in for the list and isn't part of the record, so it is
        // dropped above. Any save here puts BY_HR as the one who granted the day, also on a row
        // that a supervisor had granted.
        const granted = { ...record, status: 'approved' as const, approved_by: BY_HR }
        // One that was cancelled is granted anew, so that each day has one row.
        const stored = row ?? days.find(sameDay(record))
        // The search has to go through days, as listed lacks the cancelled rows. Grant a day,
        // cancel it and grant it again: the second grant updates the first row under its old id.
        return stored ? source.updateRow(stored.id, granted) : source.insertRow(granted)
      }}
      onDelete={({ id }) => source.updateRow(id, { status: 'cancelled' })}
    />
  )
}

/**
 * The date can still be changed on an existing row, but not the employee: a day meant for somebody
 * else is cancelled and granted anew.
 */
const dayFields = (today: string) =>
  [
    {
      key: 'employee_id',
      nameKey: 'employee_name',
      type: 'employee',
      required: true,
      readOnlyOnEdit: true,
      label: { ar: 'الموظف', en: 'Employee' },
    },
    { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, type: 'date', required: true, default: today },
    { key: 'reason', label: { ar: 'السبب', en: 'Reason' } },
  ] satisfies CrudField<ListedDay>[]

const COLUMNS: ReportColumn<ListedDay>[] = [
  { key: 'employee_name', label: { ar: 'الموظف', en: 'Employee' }, strong: true },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, ltr: true },
  { key: 'reason', label: { ar: 'السبب', en: 'Reason' } },
  { key: 'granted_by', label: { ar: 'منحه', en: 'Granted by' } },
]
