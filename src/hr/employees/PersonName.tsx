import type { Employee } from '../../foundation/backend/schema'
import { calledAmong } from '../../foundation/records/namesakes'
import { Portrait } from '../../foundation/records/Portrait'
import { useLanguage } from '../../foundation/text/language'

interface PersonNameProps {
  employee: Employee
  /** All who are listed with him. */
  among: Employee[]
}

/** Somebody's face and name, in the order of the page whatever language the name is in. */
export function PersonName({ employee, among }: PersonNameProps) {
  const { dir } = useLanguage()
  return (
    <span dir={dir} className="inline-flex max-w-full items-center gap-2 align-middle">
      <Portrait employee={employee} />
      <bdi className="min-w-0">{calledAmong(among, employee)}</bdi>
    </span>
  )
}
