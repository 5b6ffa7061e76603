import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useLanguage } from '../../foundation/text/language'
import { hrText } from '../texts'
import { type GivenPermissions, givenPermissions, toggled } from './givenPermissions'

interface BranchScopePickerProps {
  value: unknown
  onChange: (value: GivenPermissions) => void
  disabled?: boolean
}

/** The branches that an employee is kept to, where the company has any. */
export function BranchScopePicker({ value, onChange, disabled }: BranchScopePickerProps) {
  const { lang } = useLanguage()
  const { rows } = useSharedTable('branches')
  const given = givenPermissions(value)
  const chosen = given.branches ?? []
  // Also those that were closed or deleted since: whoever is kept to them sees nothing else.
  const gone = chosen.filter(branch => !rows.some(({ id }) => id === branch))
  const offered = [
    ...rows.filter(({ id, active }) => active !== false || chosen.includes(id)),
    ...gone.map(id => ({ id, name: hrText(lang, 'branch_gone'), active: true })),
  ]
  if (offered.length === 0) return null
  return (
    <fieldset disabled={disabled} data-testid="branch-scope" className="min-w-0">
      <legend className="text-sm font-semibold text-slate-900">{hrText(lang, 'branch_scope')}</legend>
      <p className="mb-2 text-xs leading-5 text-slate-500">
        {hrText(lang, chosen.length ? 'branches_some' : 'branches_all')}
      </p>
      <div className="flex flex-wrap gap-2">
        {offered.map(({ id, name, active }) => (
          <label
            key={id}
            className="cursor-pointer rounded-full border border-slate-300 px-3 py-1 text-sm text-slate-700 has-checked:border-brand has-checked:bg-brand-soft has-checked:text-brand-dark has-focus-visible:ring-3 has-focus-visible:ring-brand/25"
          >
            <input
              type="checkbox"
              data-testid={`branch-scope-${id}`}
              checked={chosen.includes(id)}
              onChange={() => onChange(givenPermissions({ ...given, branches: toggled(chosen, id) }))}
              className="sr-only"
            />
            {name}
            {active === false && ` (${hrText(lang, 'branch_closed')})`}
          </label>
        ))}
      </div>
    </fieldset>
  )
}
