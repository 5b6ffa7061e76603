import type { ReactNode } from 'react'

interface ScrollAreaProps {
  className: string
  dir?: 'ltr'
  children: ReactNode
}

/** Something long in a box of its own, which the arrow keys scroll once it has the focus. */
export const ScrollArea = ({ className, dir, children }: ScrollAreaProps) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: not every browser lets the keys into a box without buttons
  <div tabIndex={0} dir={dir} className={`overflow-auto focus-visible:-outline-offset-2 ${className}`}>
    {children}
  </div>
)
