import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

/** Stands where a list has nothing to show. */
export const NothingHere = ({ Icon, children }: { Icon?: LucideIcon; children: string }) => (
  <p className="grid justify-items-center gap-3 p-6 text-center text-sm text-slate-600">
    {Icon && <Icon aria-hidden className="size-12 opacity-40" />}
    {children}
  </p>
)

interface ChoiceChipProps {
  chosen: boolean
  onChoose: () => void
  testId?: string
  children: ReactNode
}

/** One of several, of which a list shows one. */
export const ChoiceChip = ({ chosen, onChoose, testId, children }: ChoiceChipProps) => (
  <button
    type="button"
    data-testid={testId}
    aria-pressed={chosen}
    onClick={onChoose}
    className="min-h-11 shrink-0 rounded-full border border-brand-line bg-white px-4 text-sm text-brand-dark aria-pressed:border-brand aria-pressed:bg-brand aria-pressed:text-white"
  >
    {children}
  </button>
)
