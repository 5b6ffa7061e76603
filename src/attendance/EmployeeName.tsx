import type { ReactNode } from 'react'
import type { Employee } from '../foundation/backend/schema'
import { groupBy, perList } from '../foundation/perList'
import { apart, coded } from '../foundation/text/ltr'
import { nameKey } from '../foundation/text/names'

/** The codes of those who share their name with a colleague, by their ids: nothing else may tell them apart. */
export const codesOfNamesakes = perList<Employee, Map<string, string>>(employees => {
  const shared = [...groupBy(employees, ({ name }) => nameKey(name)).values()].filter(({ length }) => length > 1)
  return new Map(shared.flat().map(({ id, employee_code, code }) => [id, employee_code || code || '']))
})

/** Somebody's name within a text, behind the code that tells him from a namesake. */
export function calledAmong(employees: readonly Employee[], { id, name }: Pick<Employee, 'id' | 'name'>): string {
  const code = codesOfNamesakes(employees).get(id)
  return code ? coded(code, name) : apart(name)
}

/** Somebody's name in a sheet, however little room there is, with the code that tells him from a namesake. */
export function EmployeeName({ code, children }: { code?: string; children: ReactNode }) {
  return (
    <span className="flex max-w-52 items-baseline gap-1">
      <span className="truncate">{children}</span>
      {code && (
        <bdi dir="ltr" className="font-normal text-slate-600 text-xs">
          #{code}
        </bdi>
      )}
    </span>
  )
}
