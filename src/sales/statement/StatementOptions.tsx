import { Check } from 'lucide-react'
import { PopupMenu } from '../../foundation/kit/PopupMenu'
import { inputCls, menuItemCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { joinNames } from '../../foundation/text/joinNames'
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
  const chosen =
    kinds.length > 0
      ? joinNames(
          kinds.map(kind => filterText(lang, kind)),
          lang,
        )
      : filterText(lang, 'allKinds')
  return (
    <div data-testid="stmt-options" className="contents">
      <PopupMenu
        testId="stmt-kinds"
        label={chosen}
        look={`${secondaryBtnCls} font-normal!`}
        face={<span className="max-w-48 truncate">{chosen}</span>}
      >
        <Choice
          testId="stmt-kind-all"
          label={filterText(lang, 'allKinds')}
          pressed={kinds.length === 0}
          onPress={() => onChange({ ...filter, kinds: [] })}
        />
        {CHOICES.map(kind => (
          <Choice
            key={kind}
            testId={`stmt-kind-${kind}`}
            label={filterText(lang, kind)}
            pressed={kinds.includes(kind)}
            onPress={() => onChange({ ...filter, kinds: toggled(kind) })}
          />
        ))}
        <hr className="my-1 border-slate-200" />
        <Choice
          testId="stmt-hide-pairs"
          label={filterText(lang, 'hidePairs')}
          pressed={hideCashPairs}
          onPress={() => onChange({ ...filter, hideCashPairs: !hideCashPairs })}
        />
      </PopupMenu>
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
    </div>
  )
}

interface ChoiceProps {
  testId: string
  label: string
  pressed: boolean
  onPress: () => void
}

/** Several can be pressed one after the other. */
const Choice = ({ testId, label, pressed, onPress }: ChoiceProps) => (
  <button
    type="button"
    data-testid={testId}
    data-keeps-open
    aria-pressed={pressed}
    onClick={onPress}
    className={`${menuItemCls} flex! items-center justify-between gap-4 aria-pressed:font-medium aria-pressed:text-brand`}
  >
    {label}
    {pressed && <Check aria-hidden className="size-4" />}
  </button>
)
