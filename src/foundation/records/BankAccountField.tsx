/*
 * Renders a required select of bank accounts that hands the chosen bank_name, not an id, to its
 * parent. The parent holds the value, and the rows come from the shared bank_accounts table.
 */
import { useSharedTable } from '../backend/sharedTables'
import { FieldLabel } from '../forms/FieldLabel'
import { inputCls } from '../kit/theme'
import { useLanguage } from '../text/language'

interface BankAccountFieldProps {
  testId: string
  /** How the money moves. */
  method: string
  value: string
  onChange: (account: string) => void
  className?: string
}

/** Asks on which account money of the bank moves, where the company has several. */
export function BankAccountField({ testId, method, value, onChange, className }: BankAccountFieldProps) {
  const { t } = useLanguage()
  const { rows } = useSharedTable('bank_accounts')
  // With one account or none there is nothing to choose: onChange never runs and the parent's
  // value stays as it was. The hooks stand above this return because React needs them in the same
  // order on each render.
  if (method !== 'bank' || rows.length < 2) return null
  return (
    <FieldLabel label={t('bank_account_label')} className={className}>
      <select
        required
        data-testid={testId}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        className={inputCls}
      >
        <option value="" />
        {rows.map(({ id, bank_name }) => (
          <option key={id}>{bank_name}</option>
        ))}
      </select>
    </FieldLabel>
  )
}
