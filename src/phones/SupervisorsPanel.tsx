import { X } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Employee, MobileBroadcaster } from '../foundation/backend/schema'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../foundation/backend/useOptionalTenantTable'
import { listState } from '../foundation/backend/useTenantTable'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Form } from '../foundation/forms/Form'
import { RecordButton } from '../foundation/forms/RecordButton'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { iconBtnCls, inputCls } from '../foundation/kit/theme'
import { SearchBox } from '../foundation/lists/filters/SearchBox'
import { ListPage } from '../foundation/lists/ListPage'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { ReportTable } from '../foundation/lists/table/ReportTable'
import { reportText } from '../foundation/lists/texts'
import { PersonInput } from '../foundation/records/PersonInput'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { joinNames } from '../foundation/text/joinNames'
import { type Lang, useLanguage } from '../foundation/text/language'
import { namedLike } from './deviceRows'
import { phoneText } from './texts'

type Scope = MobileBroadcaster['scope'] | ''

interface AppRole {
  id: string
  name: string
  /** The ids of those who supervise him. */
  supervisors: string[]
  /** To whom he may send circulars. */
  scope: Scope
}

/** Who supervises whom on the phone, and who sends circulars from it. */
export function SupervisorsPanel() {
  const { lang, t } = useLanguage()
  const { rows: employees } = useSharedTable('employees')
  const pairs = useOptionalTenantTable('mobile_supervisors')
  const senders = useOptionalTenantTable('mobile_broadcasters')
  const [edited, setEdited] = useState<AppRole>()
  const [query, setQuery] = useState('')

  const names = useMemo(() => new Map(employees.map(({ id, name }) => [id, name])), [employees])
  const active = useMemo(() => employees.filter(employee => employee.active !== false), [employees])
  const rows = useMemo(
    () =>
      active.map(({ id, name }): AppRole => {
        const supervisors = pairs.rows.flatMap(pair => (pair.employee_id === id ? pair.supervisor_id : []))
        return { id, name, supervisors, scope: senders.rows.find(row => row.employee_id === id)?.scope ?? '' }
      }),
    [active, pairs.rows, senders.rows],
  )
  const shown = useMemo(() => namedLike(rows, query), [rows, query])
  const columns = useMemo(() => roleColumns(lang, names), [lang, names])
  const { loading, onRetry } = listState(pairs)

  async function save({ id, supervisors, scope }: AppRole): Promise<boolean> {
    const before = pairs.rows.filter(pair => pair.employee_id === id)
    const added = supervisors.filter(one => !before.some(pair => pair.supervisor_id === one))
    const sender = senders.rows.find(row => row.employee_id === id)
    const steps: (() => Promise<unknown>)[] = [
      ...before.filter(pair => !supervisors.includes(pair.supervisor_id)).map(pair => () => pairs.deleteRow(pair.id)),
      ...added.map(supervisor_id => () => pairs.insertRow({ employee_id: id, supervisor_id })),
    ]
    if (sender && sender.scope !== scope) steps.push(() => senders.deleteRow(sender.id))
    if (scope && sender?.scope !== scope) steps.push(() => senders.insertRow({ employee_id: id, scope }))
    for (const step of steps) if (!(await step())) return false
    return true
  }

  return (
    <div data-testid="mob-sup">
      <ListPage
        id="mob-sup"
        title={phoneText(lang, 'sup')}
        subtitle={phoneText(lang, 'sup_hint')}
        onRetry={onRetry ?? listState(senders).onRetry}
      >
        <ReportTable
          id="mobsup"
          title={phoneText(lang, 'sup')}
          exportName="mobile-supervisors"
          empty={
            loading ? t('ss_loading') : rows.length > 0 ? reportText(lang, 'no_match') : phoneText(lang, 'empty_emp')
          }
          columns={columns}
          rows={shown}
          filters={[[phoneText(lang, 'employee'), query]]}
          toolbar={
            <SearchBox
              testId="mob-sup-search"
              value={query}
              onChange={setQuery}
              placeholder={phoneText(lang, 'employee')}
            />
          }
          rowActions={row => (
            <RecordButton testId={`mob-sup-edit-${row.id}`} onClick={() => setEdited(row)}>
              {phoneText(lang, 'edit')}
            </RecordButton>
          )}
        />
      </ListPage>
      <Modal open={Boolean(edited)} title={edited?.name} onClose={() => setEdited(undefined)}>
        {edited && <AppRoleForm role={edited} among={active} names={names} onSave={save} />}
      </Modal>
    </div>
  )
}

interface AppRoleFormProps {
  role: AppRole
  among: readonly Employee[]
  names: Map<string, string>
  onSave: (role: AppRole) => Promise<boolean>
}

function AppRoleForm({ role, among, names, onSave }: AppRoleFormProps) {
  const { lang } = useLanguage()
  const [{ supervisors, scope }, setRole] = useState(role)
  const others = useMemo(
    () => among.filter(({ id }) => id !== role.id && !supervisors.includes(id)),
    [among, role.id, supervisors],
  )
  return (
    <Form id="mob-sup" recordName={role.name} onSave={() => onSave({ ...role, supervisors, scope })}>
      <FieldLabel label={phoneText(lang, 'add_supervisor')}>
        <PersonInput
          kind="employee"
          among={others}
          data-testid="mob-sup-add"
          value=""
          onChoose={id => id && setRole({ ...role, scope, supervisors: [...supervisors, id] })}
          className={inputCls}
        />
      </FieldLabel>
      <ul className="my-2 grid gap-1">
        {supervisors.map(id => {
          const name = names.get(id) ?? id
          return (
            <li key={id} className="flex items-center justify-between rounded-lg bg-slate-50 px-3 text-sm">
              {name}
              <button
                type="button"
                aria-label={fillTemplate(phoneText(lang, 'remove'), { name })}
                onClick={() => setRole({ ...role, scope, supervisors: supervisors.filter(one => one !== id) })}
                className={iconBtnCls}
              >
                <X aria-hidden className="size-4" />
              </button>
            </li>
          )
        })}
      </ul>
      <FieldLabel label={phoneText(lang, 'cast')}>
        <select
          data-testid="mob-cast"
          value={scope}
          onChange={({ target }) =>
            setRole({ ...role, supervisors, scope: SCOPES.find(known => known === target.value) ?? '' })
          }
          className={inputCls}
        >
          {SCOPES.map(key => (
            <option key={key} value={key}>
              {scopeText(key, lang)}
            </option>
          ))}
        </select>
      </FieldLabel>
    </Form>
  )
}

const SCOPES: readonly Scope[] = ['', 'dept', 'all']
const scopeText = (scope: Scope, lang: Lang): string => phoneText(lang, `cast_${scope || 'none'}`)

const roleColumns = (lang: Lang, names: Map<string, string>): ReportColumn<AppRole>[] => [
  { key: 'name', label: phoneText(lang, 'employee'), strong: true },
  {
    key: 'supervisors',
    label: phoneText(lang, 'supervisors'),
    text: ({ supervisors }) =>
      joinNames(
        supervisors.map(id => names.get(id) ?? id),
        lang,
      ),
  },
  { key: 'scope', label: phoneText(lang, 'cast'), text: ({ scope }) => (scope ? scopeText(scope, lang) : '') },
]
