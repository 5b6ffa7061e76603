import { useState } from 'react'
import { changedFields } from '../../foundation/backend/changedFields'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { num } from '../../foundation/text/numbers'
import { type MetalSettings, saveMetalSettings } from './metalBook'
import { usePriceText } from './texts'

/** What prices are worked out with, and how far they may go by themselves. */
export function PriceSettingsForm({ settings }: { settings: MetalSettings }) {
  const text = usePriceText()
  const [before] = useState({
    sar_peg: settings.sar_peg,
    premium_pct: settings.premium_pct,
    max_jump_pct: settings.max_jump_pct,
  })
  const [typed, setTyped] = useState<Record<keyof typeof before, string>>({
    sar_peg: `${before.sar_peg}`,
    premium_pct: `${before.premium_pct}`,
    max_jump_pct: `${before.max_jump_pct}`,
  })
  const peg = num(typed.sar_peg)
  const margin = num(typed.premium_pct)
  const jump = num(typed.max_jump_pct)
  const faults = {
    sar_peg: typed.sar_peg !== '' && !(peg > 0 && peg < 1000) && text('peg_wrong'),
    premium_pct: typed.premium_pct !== '' && !(margin > -100 && margin <= 1000) && text('margin_wrong'),
    max_jump_pct: typed.max_jump_pct !== '' && !(jump >= 1 && jump <= 100) && text('jump_wrong'),
  }
  const fields = { sar_peg: text('peg'), premium_pct: text('margin'), max_jump_pct: text('jump') }
  return (
    <Form
      id="ecgold-settings"
      recordName={text('settings')}
      incomplete={Object.values(faults).some(Boolean)}
      onSave={() => saveMetalSettings(changedFields(before, { sar_peg: peg, premium_pct: margin, max_jump_pct: jump }))}
    >
      {(['sar_peg', 'premium_pct', 'max_jump_pct'] as const).map(key => (
        <FieldLabel
          key={key}
          label={fields[key]}
          hint={key === 'premium_pct' && text('before_vat')}
          error={faults[key]}
        >
          <AmountInput
            required
            signed={key === 'premium_pct'}
            data-testid={`ecgold-${key}`}
            value={typed[key]}
            onText={value => setTyped({ ...typed, [key]: value })}
          />
        </FieldLabel>
      ))}
    </Form>
  )
}
