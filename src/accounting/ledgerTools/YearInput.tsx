import { inputCls } from '../../foundation/kit/theme'
import { toLatinDigits } from '../../foundation/text/numbers'

interface YearInputProps {
  value: string
  onChange: (year: string) => void
  testId: string
  required?: boolean
}

/** A year of four digits, whichever keyboard they come from. */
export const YearInput = ({ value, onChange, testId, required }: YearInputProps) => (
  <input
    required={required}
    dir="ltr"
    inputMode="numeric"
    pattern="\d{4}"
    maxLength={4}
    data-testid={testId}
    value={value}
    onChange={({ target }) => onChange(toLatinDigits(target.value).replace(/\D/g, ''))}
    className={inputCls}
  />
)
