import type { Employee } from '../../foundation/backend/schema'
import { Portrait } from '../../foundation/records/Portrait'
import { useLanguage } from '../../foundation/text/language'

/** Somebody's face and name, in the order of the page whatever language the name is in. */
export function PersonName({ employee }: { employee: Pick<Employee, 'id' | 'name'> }) {
  const { dir } = useLanguage()
  return (
    <span dir={dir} className="inline-flex max-w-full items-center gap-2 align-middle">
      <Portrait employee={employee} />
      <bdi className="min-w-0">{employee.name}</bdi>
    </span>
  )
}
