import { FieldLabel } from '../foundation/forms/FieldLabel'
import { inputCls } from '../foundation/kit/theme'
import type { Bilingual, Lang } from '../foundation/text/language'
import { pickLang } from '../foundation/text/pickLang'

export type Choices<Key extends string> = readonly (readonly [value: Key, name: string])[]

/** What a vocabulary offers, in the user's language. */
export const choicesOf = <Key extends string>(labels: Record<Key, Bilingual>, lang: Lang): Choices<Key> =>
  Object.entries<Bilingual>(labels).map(([key, names]) => [key as Key, pickLang(names, lang) ?? key] as const)

interface ChoiceFieldProps<Key extends string> {
  testId: string
  label: string
  value: Key
  options: Choices<Key>
  onChoose: (value: Key) => void
}

/** A field that chooses one of a few. */
export const ChoiceField = <Key extends string>({ testId, label, value, options, onChoose }: ChoiceFieldProps<Key>) => (
  <FieldLabel label={label}>
    <select
      data-testid={testId}
      value={value}
      onChange={({ target }) => onChoose(target.value as Key)}
      className={inputCls}
    >
      {options.map(([key, name]) => (
        <option key={key} value={key}>
          {name}
        </option>
      ))}
    </select>
  </FieldLabel>
)
