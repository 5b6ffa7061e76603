import { useState } from 'react'
import { unreadOf } from '../foundation/backend/useTenantTable'
import { AmountInput } from '../foundation/forms/AmountInput'
import { CheckField } from '../foundation/forms/CheckField'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Form } from '../foundation/forms/Form'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { OnceRead } from '../foundation/kit/screens/OnceRead'
import { inputCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { num } from '../foundation/text/numbers'
import { stakeholderSettings } from './settings'
import { useSettings } from './stakeholderTables'
import { partnerText } from './texts'

const AMOUNTS = ['dual_approval_amount', 'alert_tolerance_pct', 'reserve_pct', 'contract_alert_days'] as const

export function StakeholderSettingsDialog({ onClose }: { onClose: () => void }) {
  const { lang } = useLanguage()
  const unread = unreadOf(useSettings())
  return (
    <Modal open title={partnerText(lang, 'settings_title')} testId="stk-settings" onClose={onClose}>
      <OnceRead id="stk-settings" unread={unread}>
        <SettingsForm />
      </OnceRead>
    </Modal>
  )
}

function SettingsForm() {
  const { lang } = useLanguage()
  const { rows, insertRow, updateRow } = useSettings()
  const [row] = rows
  const [rules, setRules] = useState(() => {
    const { equity_account, auto_post, ...amounts } = stakeholderSettings(row)
    return { equity_account, auto_post, ...amounts } as Record<(typeof AMOUNTS)[number], number | string> & {
      equity_account: string
      auto_post: boolean
    }
  })
  const text = (key: Parameters<typeof partnerText>[1]) => partnerText(lang, key)

  function save() {
    const entered = {
      dual_approval_amount: num(rules.dual_approval_amount),
      alert_tolerance_pct: num(rules.alert_tolerance_pct),
      reserve_pct: num(rules.reserve_pct),
      contract_alert_days: Math.round(num(rules.contract_alert_days)),
      equity_account: /^\d{4}$/.test(rules.equity_account) ? rules.equity_account : '3000',
      auto_post: rules.auto_post,
    }
    return row ? updateRow(row.id, entered) : insertRow(entered)
  }

  return (
    <Form id="stk-settings" recordName={text('settings_title')} onSave={save}>
      {AMOUNTS.map(key => (
        <FieldLabel
          key={key}
          label={text(key)}
          error={key === 'reserve_pct' && num(rules[key]) > 100 && text('over_100')}
        >
          <AmountInput
            data-testid={`stk-settings-${key}`}
            // Left empty it would be 0, which lets anybody take out any amount alone.
            required={key === 'dual_approval_amount'}
            value={rules[key]}
            onText={typed => setRules({ ...rules, [key]: typed })}
          />
        </FieldLabel>
      ))}
      <FieldLabel label={text('equity_account')}>
        <input
          data-testid="stk-settings-equity"
          dir="ltr"
          inputMode="numeric"
          maxLength={4}
          value={rules.equity_account}
          onChange={({ target }) => setRules({ ...rules, equity_account: target.value })}
          className={inputCls}
        />
      </FieldLabel>
      <CheckField
        label={text('auto_post')}
        testId="stk-settings-auto"
        checked={rules.auto_post}
        onChange={auto_post => setRules({ ...rules, auto_post })}
      />
    </Form>
  )
}
