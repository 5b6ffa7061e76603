interface SegmentsProps<Key extends string> {
  label?: string
  options: readonly { key: Key; label: string }[]
  selected: Key
  onSelect: (key: Key) => void
  /** Each button's test id is this and its key. */
  testId: string
  /** As wide as the form, for a finger in a hurry. */
  large?: boolean
}

/** One of a few choices that are all in view. */
export function Segments<Key extends string>({
  label,
  options,
  selected,
  onSelect,
  testId,
  large,
}: SegmentsProps<Key>) {
  return (
    <fieldset aria-label={label} className="flex min-w-0 max-w-full flex-wrap gap-0.5 rounded-lg bg-slate-100 p-1">
      {options.map(({ key, label: text }) => (
        <button
          key={key}
          type="button"
          data-testid={`${testId}-${key}`}
          aria-pressed={key === selected}
          onClick={() => onSelect(key)}
          className={`shrink-0 cursor-pointer rounded-md px-2.5 py-1.5 text-slate-600 transition-colors pointer-coarse:min-h-9 hover:text-slate-900 aria-pressed:bg-white aria-pressed:font-medium aria-pressed:text-brand aria-pressed:shadow-xs ${large ? 'min-h-11 grow text-base' : 'text-sm'}`}
        >
          {text}
        </button>
      ))}
    </fieldset>
  )
}
