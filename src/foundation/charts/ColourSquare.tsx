export const ColourSquare = ({ colour }: { colour: string | undefined }) => (
  <span aria-hidden className="size-2.5 shrink-0 rounded-sm" style={{ background: colour }} />
)
