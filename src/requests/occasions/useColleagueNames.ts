import { useMemo } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { suggestNames } from '../../foundation/forms/suggestNames'

/** Suggests colleagues as their names are typed. Others can be congratulated too. */
export function useColleagueNames() {
  const { rows } = useSharedTable('employees')
  return useMemo(() => suggestNames(rows.filter(({ active }) => active !== false)), [rows])
}
