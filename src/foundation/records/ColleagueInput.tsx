import { type ComponentProps, useMemo } from 'react'
import { useSharedTable } from '../backend/sharedTables'
import { SuggestInput } from '../forms/SuggestInput'
import { suggestNames } from '../forms/suggestNames'

/** The name of a colleague, which it suggests as the register spells it, or of anybody else. */
export function ColleagueInput(props: Omit<ComponentProps<typeof SuggestInput>, 'suggest'>) {
  const { rows } = useSharedTable('employees')
  const suggest = useMemo(() => suggestNames(rows.filter(({ active }) => active !== false)), [rows])
  return <SuggestInput {...props} suggest={suggest} />
}
