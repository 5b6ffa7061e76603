const TONES = {
  good: 'bg-emerald-50 text-emerald-800',
  done: 'bg-emerald-700 text-white',
  info: 'bg-brand-soft text-brand-dark',
  warn: 'bg-amber-100 text-amber-900',
  risk: 'bg-rose-100 text-rose-800',
  none: 'bg-slate-100 text-slate-700',
  off: 'bg-slate-50 text-slate-500',
}

export type BadgeTone = keyof typeof TONES

/** A state in a word. */
export const Badge = ({ tone, text }: { tone: BadgeTone; text: string }) => (
  <span
    data-badge
    className={`inline-block whitespace-nowrap rounded-full px-2 py-0.5 text-xs ltr:first-letter:uppercase ${TONES[tone]}`}
  >
    {text}
  </span>
)
