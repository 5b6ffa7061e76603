/**
 * Draws a bar filled to the share of work done, beside its text: 3 of 4 gives 75%. A total of 0 is
 * divided as 1, so 0 of 0 gives an empty bar instead of NaN, and a count above the total stops at
 * 100%.
 */
interface ProgressLineProps {
  done: number
  total: number
  text: string
  testId?: string
}

/** How far something long is, beside the words for it. */
export const ProgressLine = ({ done, total, text, testId }: ProgressLineProps) => (
  <p role="status" data-testid={testId} className="flex items-center gap-3 text-slate-600 text-sm">
    <span className="h-1.5 w-32 shrink-0 overflow-hidden rounded-full bg-slate-200">
      <span
        className="block h-full bg-brand transition-[width]"
        style={{ width: `${Math.min(done / (total || 1), 1) * 100}%` }}
      />
    </span>
    {text}
  </p>
)
