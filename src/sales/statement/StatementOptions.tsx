import { CheckField } from '../../foundation/kit/CheckField'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { KIND_CHOICES, type KindChoice, type StatementFilter } from './statementLines'
import { filterText } from './texts'

const METHODS = ['', 'cash', 'bank'] as const
const CHOICES = Object.keys(KIND_CHOICES) as KindChoice[]

interface StatementOptionsProps {
  filter: StatementFilter
  onChange: (filter: StatementFilter) => void
}

/** Which lines of a statement are shown. */
export function StatementOptions({ filter, onChange }: StatementOptionsProps) {
  const { lang } = useLanguage()
  const { kinds = [], method = '', hideCashPairs = false } = filter
  const toggled = (kind: KindChoice) => (kinds.includes(kind) ? kinds.filter(one => one !== kind) : [...kinds, kind])
  return (
    <div data-testid="stmt-options" className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <div className="flex flex-wrap gap-1.5">
        <Chip
          testId="stmt-kind-all"
          label={filterText(lang, 'allKinds')}
          pressed={kinds.length === 0}
          onPress={() => onChange({ ...filter, kinds: [] })}
        />
        {CHOICES.map(kind => (
          <Chip
            key={kind}
            testId={`stmt-kind-${kind}`}
            label={filterText(lang, kind)}
            pressed={kinds.includes(kind)}
            onPress={() => onChange({ ...filter, kinds: toggled(kind) })}
          />
        ))}
      </div>
      <select
        data-testid="stmt-method"
        aria-label={filterText(lang, 'method')}
        value={method}
        onChange={({ target }) => onChange({ ...filter, method: METHODS.find(one => one === target.value) })}
        className={`${inputCls} w-auto!`}
      >
        {METHODS.map(key => (
          <option key={key} value={key}>
            {key ? filterText(lang, key) : `${filterText(lang, 'method')}: ${filterText(lang, 'anyMethod')}`}
          </option>
        ))}
      </select>
      <CheckField
        testId="stmt-hide-pairs"
        label={filterText(lang, 'hidePairs')}
        checked={hideCashPairs}
        onChange={next => onChange({ ...filter, hideCashPairs: next })}
      />
    </div>
  )
}

interface ChipProps {
  testId: string
  label: string
  pressed: boolean
  onPress: () => void
}

const Chip = ({ testId, label, pressed, onPress }: ChipProps) => (
  <button
    type="button"
    data-testid={testId}
    aria-pressed={pressed}
    onClick={onPress}
    className="cursor-pointer rounded-full border border-slate-200 bg-white px-3 py-1 text-slate-600 text-sm leading-5 transition-colors hover:border-slate-400 pointer-coarse:py-2 aria-pressed:border-brand-line aria-pressed:bg-brand-soft aria-pressed:text-brand-dark"
  >
    {label}
  </button>
)
