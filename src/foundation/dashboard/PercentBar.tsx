interface PercentBarProps {
  percent: number
  /** Of the filled part, as a class. */
  colour?: string
  /** Stands behind the percentage. */
  more?: string
  /** As a class. */
  width?: string
}

/** How far something is, in the cell of a table. On a phone, where that is part of a line, so are its words. */
export const PercentBar = ({ percent, colour = 'bg-brand', more, width = 'w-20' }: PercentBarProps) => (
  <span
    className={`inline-grid gap-0.5 text-xs leading-4 max-md:inline-flex max-md:w-auto! max-md:items-center max-md:gap-1.5 ${width}`}
  >
    <span className="h-1.5 max-md:w-14 overflow-hidden rounded-full bg-slate-100">
      <span
        className={`block h-full rounded-full ${colour}`}
        style={{ width: `${Math.min(Math.max(percent, 0), 100)}%` }}
      />
    </span>
    <span>
      <bdi dir="ltr">{percent}%</bdi>
      {more}
    </span>
  </span>
)
