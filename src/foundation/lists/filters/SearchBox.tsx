import { Search } from 'lucide-react'
import { inputCls } from '../../kit/theme'
import { useLanguage } from '../../text/language'
import { reportText } from '../texts'

interface SearchBoxProps {
  testId: string
  value: string
  onChange: (query: string) => void
  placeholder?: string
  /** Takes what was found first. */
  onEnter?: () => void
}

export function SearchBox({ testId, value, onChange, placeholder, onEnter }: SearchBoxProps) {
  const { lang } = useLanguage()
  const hint = placeholder ?? reportText(lang, 'search_hint')
  return (
    <span data-stays className="relative block min-w-0 max-w-72 grow basis-40 max-sm:max-w-none">
      <Search
        aria-hidden
        className="pointer-events-none absolute start-3 top-1/2 size-4 -translate-y-1/2 text-slate-500"
      />
      <input
        type="search"
        // No part of a form around it, which Enter would send.
        form=""
        data-testid={testId}
        value={value}
        placeholder={hint}
        aria-label={hint}
        onChange={event => onChange(event.target.value)}
        onKeyDown={({ key }) => key === 'Enter' && onEnter?.()}
        className={`${inputCls} ps-9`}
      />
    </span>
  )
}
