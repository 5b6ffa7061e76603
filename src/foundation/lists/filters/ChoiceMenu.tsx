import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { PopupMenu } from '../../kit/PopupMenu'
import { menuItemCls, secondaryBtnCls } from '../../kit/theme'

interface ChoiceMenuProps<Key extends string> {
  label: string
  /** Stands before the choice, where that alone doesn't tell what is chosen. */
  prefix?: ReactNode
  options: readonly { key: Key; label: string }[]
  selected: Key
  onSelect: (key: Key) => void
  /** Each choice's test id is this and its key. */
  testId: string
}

/** One of a few choices, in a row that has no room for all of them. */
export function ChoiceMenu<Key extends string>(props: ChoiceMenuProps<Key>) {
  const { label, prefix, options, selected, onSelect, testId } = props
  const chosen = options.find(({ key }) => key === selected)?.label
  return (
    <PopupMenu
      testId={testId}
      label={`${label}: ${chosen}`}
      look={`${secondaryBtnCls} whitespace-nowrap font-normal!`}
      face={
        <span>
          {prefix && <span className="text-slate-600">{prefix} </span>}
          {chosen}
        </span>
      }
    >
      {options.map(({ key, label: text }) => (
        <button
          key={key}
          type="button"
          data-testid={`${testId}-${key}`}
          aria-pressed={key === selected}
          onClick={() => onSelect(key)}
          className={`${menuItemCls} flex! items-center justify-between gap-4 aria-pressed:font-medium aria-pressed:text-brand`}
        >
          {text}
          {key === selected && <Check aria-hidden className="size-4" />}
        </button>
      ))}
    </PopupMenu>
  )
}
