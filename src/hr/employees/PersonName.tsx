import { useCallback, useState } from 'react'
import { usePortrait } from '../../foundation/backend/portraits'
import type { Employee } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'

/** What stands in place of a portrait: the first letter of the name. */
export const initialOf = (name: string | null | undefined): string => name?.trim().charAt(0).toUpperCase() || '?'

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

/** The face is read once it comes into view. */
function Portrait({ employee }: { employee: Pick<Employee, 'id' | 'name'> }) {
  const [inView, setInView] = useState(false)
  const portrait = usePortrait(employee, inView)
  const watch = useCallback((element: HTMLElement | null) => {
    if (!element) return
    const observer = new IntersectionObserver(([{ isIntersecting }]) => {
      if (!isIntersecting) return
      setInView(true)
      observer.disconnect()
    })
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return (
    <span
      ref={watch}
      aria-hidden
      className="grid size-7 shrink-0 place-content-center overflow-hidden rounded-full bg-linear-to-br from-brand to-brand-dark text-xs font-semibold text-white"
    >
      {portrait ? <img src={portrait} alt="" className="size-7 object-cover object-top" /> : initialOf(employee.name)}
    </span>
  )
}
