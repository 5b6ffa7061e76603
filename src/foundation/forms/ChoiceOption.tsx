import { useLanguage } from '../text/language'
import { hasParts } from '../text/ltr'

interface ChoiceOptionProps {
  value: string | number
  text: string
}

/** One choice of a list. A name runs as its letters do; a name with its code or its hours follows the page. */
export function ChoiceOption({ value, text }: ChoiceOptionProps) {
  const { dir } = useLanguage()
  return (
    <option value={value} dir={hasParts(text) ? dir : undefined}>
      {text}
    </option>
  )
}
