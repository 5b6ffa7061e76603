import type { ReactNode } from 'react'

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
