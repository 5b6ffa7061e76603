import { FieldLabel } from '../foundation/forms/FieldLabel'
import { inputCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { PLANS, planName } from './plans'
import { consoleText } from './texts'

interface PlanFieldProps {
  plan: string
  onPlan: (plan: string) => void
  testId: string
}

/** What a customer pays for; empty where it is no plan. */
export function PlanField({ plan, onPlan, testId }: PlanFieldProps) {
  const { lang } = useLanguage()
  return (
    <FieldLabel label={consoleText(lang, 'plan')}>
      <select data-testid={testId} value={plan} onChange={({ target }) => onPlan(target.value)} className={inputCls}>
        <option value="">—</option>
        {PLANS.map(key => (
          <option key={key} value={key}>
            {planName(lang, key)}
          </option>
        ))}
      </select>
    </FieldLabel>
  )
}
