import { useMemo } from 'react'
import { supabase } from '../foundation/backend/client'
import type { Tables } from '../foundation/backend/schema'
import { useOptionalTenantTable } from '../foundation/backend/useOptionalTenantTable'

/** What human resources keep about one person each. */
type PersonnelTable =
  'employee_contracts' | 'employee_assets' | 'employee_offboardings' | 'performance_goals' | 'performance_reviews'

/** Whom such a record is about; it stays with him. */
export const EMPLOYEE_FIELD = {
  key: 'employee_id',
  nameKey: 'employee_name',
  label: { ar: 'الموظف', en: 'Employee' },
  type: 'employee',
  required: true,
  readOnlyOnEdit: true,
} as const

export const EMPLOYEE_COLUMN = { key: 'employee_name', label: EMPLOYEE_FIELD.label, strong: true } as const

/** A register of such records. The server adds days and figures of its own to what is saved, which `change` shows at once. */
export function usePersonnelRecords<Name extends PersonnelTable>(table: Name) {
  const source = useOptionalTenantTable(table)
  return useMemo(
    () => ({
      ...source,
      change: (id: string, changes: Partial<Tables[Name]>) =>
        source.changeRow(async () => {
          const { data } = await supabase
            .from<PersonnelTable, never>(table)
            .update(changes as never)
            .eq('id', id as never)
            .select()
            .single<Tables[Name]>()
            .throwOnError()
          return data
        }),
    }),
    [source, table],
  )
}

export type PersonnelRecords<Name extends PersonnelTable> = ReturnType<typeof usePersonnelRecords<Name>>
