import type { ComponentProps } from 'react'
import { inputCls } from '../kit/theme'
import { type Bilingual, useLanguage } from '../text/language'

interface ChoiceSelectProps<Key extends string> extends Omit<ComponentProps<'select'>, 'value' | 'onChange'> {
  /** What each is called, in the order in which they are offered; names that aren't translated are plain texts. */
  choices: Record<Key, Bilingual | string>
  /** One of them that can't be chosen here. */
  except?: Key
  value: Key
  onChoose: (key: Key) => void
  'data-testid'?: string
}

/** One of a few that every company has, such as the ways to pay. */
export function ChoiceSelect<Key extends string>({
  choices,
  except,
  value,
  onChoose,
  ...attributes
}: ChoiceSelectProps<Key>) {
  const { lang } = useLanguage()
  const keys = (Object.keys(choices) as Key[]).filter(key => key !== except)
  const nameOf = (name: Bilingual | string) => (typeof name === 'string' ? name : name[lang])
  return (
    <select
      className={inputCls}
      {...attributes}
      value={value}
      onChange={({ target }) => onChoose(keys[target.selectedIndex])}
    >
      {keys.map(key => (
        <option key={key} value={key}>
          {nameOf(choices[key])}
        </option>
      ))}
    </select>
  )
}
