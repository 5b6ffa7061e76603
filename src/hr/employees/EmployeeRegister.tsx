/*
 * Shows employees in a table with a search box and row buttons for the badge, editing and
 * deleting. What is typed runs through a deferred copy into a text search, which answers with
 * places in the employees array, and those places pick the rows. The query is the one thing kept
 * in state here: opening, editing and deleting go back to the caller through callbacks. The
 * columns get the whole list as well as the row, because how a name is written depends on who else
 * is listed.
 */
import { IdCard, Plus } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { tabName } from '../../foundation/access/tabs'
import type { Employee } from '../../foundation/backend/schema'
import { useNewForm } from '../../foundation/forms/useNewForm'
import { Badge } from '../../foundation/kit/Badge'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { calledAmong } from '../../foundation/records/namesakes'
import { phoneDigits } from '../../foundation/reference/phoneNumbers'
import { type Translate, useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { textSearch } from '../../foundation/text/textSearch'
import { hrText } from '../texts'
import { DocumentExpiryAlerts } from './DocumentExpiryAlerts'
import { PersonName } from './PersonName'

interface EmployeeRegisterProps {
  employees: Employee[]
  /** These are only the first of them, while the others are on their way. */
  partial?: boolean
  /**
   * Counts only while there are no employees. Once there are rows, they stay on show and this
   * changes nothing.
   */
  loading?: boolean
  /** These are only a part of the employees. */
  capped?: boolean
  /** Reads the employees again, where they couldn't be read. */
  onRetry?: () => void
  /** Shows all that is known of an employee. */
  onOpen: (employee: Employee) => void
  /** Opens the form, of a new employee without one. */
  onEdit: (employee?: Employee) => void
  onBadge: (employee: Employee) => void
  onDelete: (id: string) => Promise<boolean>
}

/** Everybody who works for the company, or did. */
export function EmployeeRegister(props: EmployeeRegisterProps) {
  const { employees, partial, loading, capped, onRetry, onOpen, onEdit, onBadge, onDelete } = props
  const { t, lang } = useLanguage()
  const [query, setQuery] = useState('')
  // Wrapped, so that nothing the hook may pass is taken for an employee. Called without one,
  // onEdit opens the form for somebody new.
  useNewForm(() => onEdit())

  // Lets the box follow the typing at once, while the filtering of a long list may lag a little
  // behind.
  const sought = useDeferredValue(query)
  // The texts stand in the same order as the employees, since the search answers with places.
  // Places 2 and 0 mean employees[2] and then employees[0], so neither list may be sorted or
  // filtered on its own.
  const search = useMemo(() => textSearch(employees.map(soughtText)), [employees])
  const found = useMemo(
    () => (sought.trim() ? search(sought, employees.length).map(place => employees[place]) : employees),
    [search, sought, employees],
  )
  // Depends on the employees too, as a new namesake can change how somebody already listed is
  // called.
  const columns = useMemo(() => employeeColumns(t, employees), [t, employees])
  // Judged by all employees and not by those found, so a search without a hit is not taken for an
  // empty register. Together with loading it decides between the loading text and the invitation
  // to add the first employee, and whether a retry is offered.
  const none = employees.length === 0

  const add = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => onEdit()} className={look}>
      <Plus aria-hidden className="size-4" />
      {t('new_employee')}
    </button>
  )
  // The expiry alerts wait until the list is no longer partial, because alerts drawn from the
  // first rows would leave people out.
  return (
    <ListPage
      id="emp"
      title={tabName('hr', 'list', lang)}
      actions={add('emp-new', primaryBtnCls)}
      notices={!partial && <DocumentExpiryAlerts employees={employees} />}
      onRetry={none && !loading ? onRetry : undefined}
    >
      <ReportTable
        id="emp"
        title={{ ar: 'الموظفون', en: 'Employees' }}
        exportName="employees"
        index
        columns={columns}
        rows={found}
        partial={partial}
        hideTotals={capped}
        empty={loading && none ? t('ss_loading') : undefined}
        first={none && !loading && { text: t('no_employees_yet'), action: add('emp-first', secondaryBtnCls) }}
        toolbar={
          <SearchBox
            testId="emp-search"
            value={query}
            onChange={setQuery}
            placeholder={hrText(lang, 'search_employees')}
          />
        }
        filters={[[t('search'), query]]}
        onRowClick={onOpen}
        rowActions={employee => (
          <CrudRowActions
            id="emp"
            row={employee}
            actions={[
              { key: 'badge', label: t('id_badge_title'), icon: IdCard, onClick: onBadge },
              { key: 'edit', label: t('edit'), onClick: onEdit },
            ]}
            onDelete={() => onDelete(employee.id)}
          />
        )}
      />
    </ListPage>
  )
}

/** What an employee is found by. A phone number is written in many ways. */
function soughtText({ name, employee_code, iqama_number, job_title, department, phone }: Employee): string {
  const digits = phone ? phoneDigits(phone) : ''
  // The phone can be sought as it was written, as bare digits, or in the local form: 966500000000
  // is also found as 0500000000. The pattern is tied to the start, so a 966 further on in the
  // number stays.
  const written = [phone, digits, digits.replace(/^966/, '0')]
  // Joining turns null and undefined into nothing, so a missing field can't be found under the
  // word "null".
  return [name, employee_code, iqama_number, job_title, department, ...written].join(' ')
}

const employeeColumns = (t: Translate, employees: Employee[]): ReportColumn<Employee>[] => [
  {
    key: 'name',
    label: t('name'),
    strong: true,
    // The same call that PersonName makes for the cell, so the text and the shown name agree.
    text: employee => calledAmong(employees, employee),
    render: employee => (
      <span className="text-brand">
        <PersonName employee={employee} among={employees} />
      </span>
    ),
  },
  {
    key: 'job_title',
    label: t('job_title'),
    text: ({ job_title }) => job_title,
    // The badge needs has_login to be exactly false, so a row in which it is missing gets none.
    // The title sits in a bdi, so its own script doesn't upset the order of the badges.
    render: ({ job_title, department, has_login }, lang) => (
      <span dir={lang === 'en' ? 'ltr' : 'rtl'} className="inline-flex flex-wrap items-center gap-1.5">
        <bdi>{job_title || '-'}</bdi>
        {department && <Badge tone="info" text={department} />}
        {has_login === false && <Badge tone="none" text={t('no_login_badge')} />}
      </span>
    ),
  },
  {
    key: 'salary',
    label: t('monthly_salary'),
    type: 'money',
    total: 'sum',
    // This column is summed. The register hides totals while the list is capped, as a sum over a
    // part of the employees would pass for the whole payroll.
    value: ({ salary }) => num(salary),
  },
  {
    key: 'active',
    label: t('status'),
    text: ({ active }) => t(active ? 'active_short' : 'inactive_short'),
    render: ({ active }) => (
      <Badge tone={active ? 'good' : 'none'} text={t(active ? 'active_short' : 'inactive_short')} />
    ),
  },
]
