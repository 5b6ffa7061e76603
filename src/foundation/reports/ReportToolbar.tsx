import type { ReactNode } from 'react'

/** A list's controls and, across from them, what prints it; below them where both don't fit into one line. */
export const ReportToolbar = ({ controls, output }: { controls: ReactNode; output: ReactNode }) => (
  <div className="@container">
    <div className="flex flex-wrap items-center gap-2 sm:justify-between">
      <div className="contents sm:flex sm:min-w-0 sm:flex-wrap sm:items-center sm:gap-2">{controls}</div>
      <div className="flex flex-wrap gap-2 max-sm:order-1">{output}</div>
    </div>
  </div>
)
