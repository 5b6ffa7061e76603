import { useMemo, useState } from 'react'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { SuggestInput } from '../../foundation/forms/SuggestInput'
import { suggestNames } from '../../foundation/forms/suggestNames'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { nameKey } from '../../foundation/text/names'
import { type DirectoryEntry, directoryDepartments, validateDirectoryRow } from './directory'
import type { DirectoryScope } from './directoryImport'

const EMPTY = {
  name: '',
  employee_id: '',
  department: '',
  section: '',
  job_title: '',
  extension: '',
  mobile: '',
  email: '',
  office: '',
  manager: '',
  visible: true,
}

const FIELDS = [
  { key: 'name', label: 'ss_f_name', testId: 'name' },
  { key: 'employee_id', label: 'ss_f_empid', testId: 'empid', ltr: true },
  { key: 'department', label: 'ss_f_department', testId: 'dept' },
  { key: 'section', label: 'ss_f_section', testId: 'section' },
  { key: 'job_title', label: 'ss_f_job', testId: 'job' },
  { key: 'extension', label: 'ss_f_extension', testId: 'ext', ltr: true },
  { key: 'mobile', label: 'ss_f_mobile', testId: 'mobile', ltr: true },
  { key: 'email', label: 'ss_f_email', testId: 'email', ltr: true },
  { key: 'office', label: 'ss_f_office', testId: 'office' },
  { key: 'manager', label: 'ss_f_manager', testId: 'manager' },
] as const

/** The columns of an employee that the directory writes. */
function recordOf(values: typeof EMPTY) {
  const text = (value: string) => value.trim() || null
  return {
    name: values.name.trim(),
    employee_code: text(values.employee_id),
    department: text(values.department),
    section: text(values.section),
    job_title: text(values.job_title),
    extension: text(values.extension),
    phone: text(values.mobile),
    email: text(values.email),
    office: text(values.office),
    manager_name: text(values.manager),
    directory_visible: values.visible,
  }
}

interface DirectoryEntryFormProps {
  /** None for somebody new. */
  entry: DirectoryEntry | null
  scope: DirectoryScope | null
  /** Whose departments and names are suggested. */
  entries: DirectoryEntry[]
  onSave: (record: ReturnType<typeof recordOf>) => Promise<unknown>
  onClose: () => void
}

/** How somebody is reached. Who he is, human resources say. */
export function DirectoryEntryForm({ entry, scope, entries, onSave, onClose }: DirectoryEntryFormProps) {
  const { t } = useLanguage()
  const ownDepartment = scope?.all ? null : scope?.department
  const [values, setValues] = useState({ ...EMPTY, ...entry, ...(ownDepartment && { department: ownDepartment }) })
  const suggestions = useMemo(
    () => ({
      department: suggestNames(directoryDepartments(entries).map(name => ({ name }))),
      manager: suggestNames(entries),
    }),
    [entries],
  )
  const isFixed = (key: string) =>
    (entry !== null && (key === 'name' || key === 'employee_id')) || (key === 'department' && !!ownDepartment)

  const isNamesake = !entry && entries.some(({ name }) => nameKey(name) === nameKey(values.name))

  const check = () =>
    validateDirectoryRow(values)
      .map(fault => t(`ss_err_${fault}`))
      .join(' · ')

  return (
    <Modal
      open
      wide
      title={
        entry ? (
          <>
            {t('ss_dir_edit')} — <bdi>{entry.name}</bdi>
          </>
        ) : (
          t('ss_dir_add')
        )
      }
      onClose={onClose}
    >
      <Form
        id="dir"
        recordName={values.name}
        check={check}
        question={isNamesake ? t('ss_dir_namesake') : undefined}
        onSave={() => onSave(recordOf(values))}
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          {FIELDS.map(({ key, label, testId, ...field }) => {
            const attributes = {
              'data-testid': `dir-f-${testId}`,
              dir: 'ltr' in field ? ('ltr' as const) : undefined,
              required: key === 'name',
              value: values[key],
            }
            const change = (text: string) => setValues(current => ({ ...current, [key]: text }))
            return (
              <FieldLabel key={key} label={t(label)}>
                {(key === 'department' || key === 'manager') && !isFixed(key) ? (
                  <SuggestInput {...attributes} suggest={suggestions[key]} onText={change} />
                ) : (
                  <input
                    {...attributes}
                    readOnly={isFixed(key)}
                    onChange={({ target }) => change(target.value)}
                    className={`${inputCls} read-only:bg-slate-100`}
                  />
                )}
              </FieldLabel>
            )
          })}
        </div>
        <CheckField
          testId="dir-f-visible"
          label={t('ss_f_visible')}
          checked={values.visible}
          onChange={visible => setValues(current => ({ ...current, visible }))}
        />
        <p className="mt-2 text-slate-600 text-xs leading-5">{t('ss_dir_privacy')}</p>
      </Form>
    </Modal>
  )
}
