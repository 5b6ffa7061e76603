/*
 * Keeps the search text and the chosen branch and department of a sheet in local state, and gives
 * back both the people who pass and the controls that set those choices. A change in a control
 * sets state, and the next render filters the staff again. An empty string means no choice in all
 * three. The period decides which units of somebody who moved count for the two menus.
 */
import { useMemo, useState } from 'react'
import type { Employee } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { ChoiceMenu } from '../../foundation/lists/filters/ChoiceMenu'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { useLanguage } from '../../foundation/text/language'
import { plain } from '../../foundation/text/textSearch'
import { useWorkspace } from '../../foundation/workspace'
import { wasIn } from '../unitOn'
import { sheetText } from './texts'

/**
 * The employees whom a sheet shows of some days, all but whoever reads it, and the filters that narrow them. Who moved in these
 * days is found wherever he was.
 */
export function useShownEmployees(staff: readonly Employee[], from: string, to = from) {
  const { lang } = useLanguage()
  const { rows: branches } = useSharedTable('branches')
  const [branch, setBranch] = useState('')
  const [department, setDepartment] = useState('')
  const [query, setQuery] = useState('')
  const me = useWorkspace().acting?.id

  // Somebody without a department yields an empty array, which flatMap drops, so no blank option
  // appears. Only the department on the record itself is read, not those that somebody moved out
  // of.
  const departments = useMemo(() => [...new Set(staff.flatMap(employee => employee.department || []))], [staff])
  const shown = useMemo(() => {
    // Both the query and the names go through plain, so the two are compared in the same form.
    const sought = plain(query.trim())
    const period = { from, to }
    // While nobody is acting, me is undefined, equals no id, and so leaves nobody out.
    return staff.filter(
      employee =>
        employee.id !== me &&
        (!branch || wasIn(employee, 'branch_id', branch, period)) &&
        (!department || wasIn(employee, 'department', department, period)) &&
        plain(employee.name).includes(sought),
    )
  }, [staff, branch, department, query, me, from, to])

  // The first entry has the empty key: picking it sets the state back to '' and lifts the filter.
  const choice = (all: 'all_branches' | 'all_departments', options: { key: string; label: string }[]) => [
    { key: '', label: sheetText(lang, all) },
    ...options,
  ]
  // A menu appears only once it has something to choose from.
  const filters = (
    <>
      {/* On a phone it folds away with the others: the people come first. */}
      <span className="block min-w-0 max-w-72 grow basis-40">
        <SearchBox testId="att-search" value={query} onChange={setQuery} placeholder={sheetText(lang, 'search')} />
      </span>
      {branches.length > 0 && (
        <ChoiceMenu
          label={sheetText(lang, 'all_branches')}
          options={choice(
            'all_branches',
            branches.map(({ id, name }) => ({ key: id, label: name })),
          )}
          selected={branch}
          onSelect={setBranch}
          testId="att-branch"
        />
      )}
      {departments.length > 0 && (
        <ChoiceMenu
          label={sheetText(lang, 'all_departments')}
          options={choice(
            'all_departments',
            departments.map(name => ({ key: name, label: name })),
          )}
          selected={department}
          onSelect={setDepartment}
          testId="att-dept"
        />
      )}
    </>
  )
  return { shown, filters }
}
