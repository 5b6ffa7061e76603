import { useCallback, useState } from 'react'
import { usePortrait } from '../backend/portraits'
import type { Employee } from '../backend/schema'

/** What stands in place of a portrait: the first letter of the name. */
export const initialOf = (name: string | null | undefined): string => name?.trim().charAt(0).toUpperCase() || '?'

interface PortraitProps {
  employee: Pick<Employee, 'id' | 'name'>
  /** Size and type of the round. */
  className?: string
}

/** Somebody's face, which is read once it comes into view. */
export function Portrait({ employee, className = 'size-7 text-xs' }: PortraitProps) {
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
      className={`grid shrink-0 place-content-center overflow-hidden rounded-full bg-linear-to-br from-brand to-brand-dark font-semibold text-white ${className}`}
    >
      {portrait ? (
        <img src={portrait} alt="" className="size-full object-cover object-top" />
      ) : (
        initialOf(employee.name)
      )}
    </span>
  )
}
