import { useMemo } from 'react'
import type { Project, ProjectMember } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { todayISO } from '../../foundation/text/dates'
import { SQL_SCOPES } from '../registers'
import { useShiftTable } from '../shiftTables'
import { periodFault } from './assignmentRules'
import { projectChoice } from './projectChoice'

interface ListedMember extends ProjectMember {
  project: string
}

/** Who works on which project, and from when to when: shifts of a project are theirs for that time. */
export function ProjectMembersPanel() {
  const today = todayISO()
  const { exists, rows: members, ...source } = useShiftTable('project_members')
  const { rows: projects } = useSharedTable('projects')
  const listed = useMemo(() => {
    const names = new Map(projects.map(({ id, name }) => [id, name]))
    return members.map(member => ({ ...member, project: names.get(member.project_id) ?? member.project_id }))
  }, [members, projects])
  const fields = useMemo(() => memberFields(projects, today), [projects, today])

  return (
    <CrudListScreen
      id="project-members"
      title={{ ar: 'فريق المشروع', en: 'Project members' }}
      subtitle={{
        ar: 'اربط الموظفين بالمشروع الذي يعملون فيه بتاريخ بداية ونهاية، فيمكن أن تكون للمشروع وردية تسري على أعضائه طوال مدة عضويتهم.',
        en: 'Link employees to the project they work on (dated). A project can then carry its own shift, applied to its members for the duration of their membership.',
      }}
      belongs={{
        ar: 'أضف من يعمل في المشروع لتسري عليه ورديته.',
        en: 'Add who works on a project, and its shift applies to them.',
      }}
      newLabel={{ ar: 'إضافة عضو', en: 'Add member' }}
      notEnabled={exists === false}
      sqlFile={SQL_SCOPES}
      {...listState(source)}
      fields={fields}
      validate={periodFault}
      rows={listed}
      columns={COLUMNS}
      searchKeys={['employee_name', 'project']}
      exportName="project-members"
      rowActions={[EDIT_ACTION]}
      onSave={(record, member) => (member ? source.updateRow(member.id, record) : source.insertRow(record))}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

const memberFields = (projects: Project[], today: string) =>
  [
    {
      key: 'project_id',
      required: true,
      readOnlyOnEdit: true,
      ...projectChoice(projects),
      label: { ar: 'المشروع', en: 'Project' },
    },
    {
      key: 'employee_id',
      nameKey: 'employee_name',
      type: 'employee',
      required: true,
      readOnlyOnEdit: true,
      label: { ar: 'الموظف', en: 'Employee' },
    },
    {
      key: 'from_date',
      type: 'date',
      required: true,
      default: today,
      label: { ar: 'اعتبارًا من', en: 'From' },
    },
    { key: 'to_date', type: 'date', label: { ar: 'حتى (اختياري)', en: 'Until (optional)' } },
  ] satisfies CrudField<ListedMember>[]

const COLUMNS: ReportColumn<ListedMember>[] = [
  { key: 'project', label: { ar: 'المشروع', en: 'Project' }, card: 'plain' },
  { key: 'employee_name', label: { ar: 'الموظف', en: 'Employee' }, strong: true },
  { key: 'from_date', label: { ar: 'من', en: 'From' }, ltr: true },
  { key: 'to_date', label: { ar: 'حتى', en: 'Until' }, ltr: true, text: ({ to_date }) => to_date ?? '—' },
]
