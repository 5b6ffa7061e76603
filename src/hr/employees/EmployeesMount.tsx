/*
 * Holds the employees and decides what is on screen: the profile of the opened person, or else the
 * register. Either one can open the form and the badge dialog, which are rendered beside them and
 * so outlast a switch between the two. Saving goes from the form through onSave to the shared
 * table, as an update for a known employee and an insert for a new one. A password given out in
 * the form is kept until the form has closed, and is then shown in its own dialog.
 */
import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { tellPortrait } from '../../foundation/backend/portraits'
import type { Employee } from '../../foundation/backend/schema'
import { useCompanySettings, useCostCentres, useSharedTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { uid } from '../../foundation/text/uid'
import { useWorkspace } from '../../foundation/workspace'
import { type Handover, HandoverDialog } from '../staffLogin/HandoverDialog'
import { EmployeeRegister } from './EmployeeRegister'
import { employeeChanges } from './employeeDraft'

const EmployeeForm = lazyScreen(() => import('./EmployeeForm'), 'EmployeeForm')
const EmployeeBadgeDialog = lazyScreen(() => import('../badge/EmployeeBadgeDialog'), 'EmployeeBadgeDialog', null)

const ProfileMount = lazyScreen(() => import('../profile/ProfileMount'), 'ProfileMount')

/** Takes back the settlement of somebody who never left. */
async function unsettle(p_employee: string): Promise<boolean> {
  // The key has to keep this name, since the database function is called with named arguments.
  const { error } = await supabase.rpc('unsettle_employee', { p_employee })
  // The client gives a failure back in the result. It is told to the user here, so the caller
  // needs no more than the boolean.
  if (error) tellFailure(error)
  return !error
}

/** The register or one of its people, with the two dialogs that belong to an employee. */
export function EmployeesMount() {
  const { t } = useLanguage()
  const { isAdmin, acting } = useWorkspace()
  const source = useSharedTable('employees')
  const settings = useCompanySettings()
  /** A new employee keeps one id however often it is sent. */
  const [form, setForm] = useState<{ employee?: Employee; id: string }>()
  const [handover, setHandover] = useState<Handover>()
  const [badged, setBadged] = useState<Employee>()
  // An id and not the employee himself. He is looked up afresh at each render, so the profile
  // shows a saved change, and the register comes back once his row is gone.
  const [opened, setOpened] = useState<string>()
  useCostCentres()

  // While there are early rows they stand in for the full ones everywhere below, also for the
  // codes that count as taken.
  const partial = source.early.length > 0
  const employees = partial ? source.early : source.rows
  // Undefined for a new employee. That is why isOwn tests it first: without an edited employee and
  // an acting one, both ids would be undefined and so count as equal.
  const edited = form?.employee
  const profiled = employees.find(({ id }) => id === opened)
  // Leaves out the one in the form, or his own code would count as taken: editing EMP-002 beside
  // EMP-001 gives just EMP-001. A new employee's id is compared too, so his row doesn't stand in
  // his way once it is inserted.
  const existingCodes = useMemo(
    () => employees.filter(({ id }) => id !== form?.id).map(({ employee_code }) => employee_code),
    [employees, form],
  )

  return (
    <>
      {profiled ? (
        <ProfileMount
          employee={profiled}
          settings={settings}
          onBack={() => confirmDiscard() && setOpened(undefined)}
          onBadge={() => setBadged(profiled)}
          onEdit={() => setForm({ employee: profiled, id: profiled.id })}
        />
      ) : (
        <EmployeeRegister
          employees={employees}
          partial={partial}
          {...listState(source)}
          onOpen={({ id }) => setOpened(id)}
          onEdit={employee => setForm({ employee, id: employee?.id ?? uid() })}
          onBadge={setBadged}
          onDelete={source.deleteRow}
        />
      )}
      <Modal
        open={Boolean(form)}
        wide
        title={edited ? `${t('edit')}: ${apart(edited.name)}` : t('new_employee')}
        onClose={() => {
          // The state changes with the next render, so the check below still sees whom the form
          // was open for.
          setForm(undefined)
          // The login inside the form may have been given rights at once.
          if (edited) source.refresh()
        }}
      >
        <EmployeeForm
          initial={edited}
          employeeId={form?.id ?? ''}
          onPassword={setHandover}
          existingCodes={existingCodes}
          unread={!source.known}
          canManagePermissions={isAdmin}
          isOwn={Boolean(edited) && edited?.id === acting?.id}
          allEmployees={employees}
          onSave={async (record, neverLeft) => {
            // The settlement is taken back first. If that fails, the employee isn't written and
            // the form hears false.
            if (!form || (neverLeft && !(await unsettle(form.id)))) return false
            // An update sends just the columns that differ from the employee as he was when the
            // form opened. In an insert the form's id comes last and so wins over one in the
            // record.
            const saved = edited
              ? await source.updateRow(edited.id, employeeChanges(edited, record))
              : await source.insertRow({ ...record, id: form.id })
            // Told only after a successful save, and only when the record carries a photo as text.
            // A record without one leaves the portrait alone.
            if (saved && typeof record.photo === 'string') tellPortrait(form.id, record.photo)
            return saved
          }}
        />
      </Modal>
      {handover && !form && <HandoverDialog handover={handover} onClose={() => setHandover(undefined)} />}
      {badged && (
        <EmployeeBadgeDialog
          employee={badged}
          employees={employees}
          settings={settings}
          onClose={() => setBadged(undefined)}
          updateEmployee={source.updateRow}
        />
      )}
    </>
  )
}
