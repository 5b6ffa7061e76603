import { useState } from 'react'
import { editionOf } from '../../foundation/backend/edition'
import type { SupplyParams } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { PartyNameInput } from '../../foundation/records/PartyNameInput'
import { useRegister } from '../../foundation/records/useRegister'
import { useLanguage } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { saveSupplyParams } from './planningSteps'
import { PLANNING_DEFAULTS, type ReplenishmentRow } from './replenishmentPlan'
import { planningText } from './texts'

interface SupplyParamsFormProps {
  row: ReplenishmentRow
  stored: SupplyParams | undefined
  user: string
}

const MAX_DAYS = 365

/** How long an item takes to arrive, from whom, and how it is packed. */
export function SupplyParamsForm({ row, stored, user }: SupplyParamsFormProps) {
  const { lang } = useLanguage()
  const suppliers = useRegister('suppliers')
  const [lead, setLead] = useState(textOf(row.lead))
  const [safety, setSafety] = useState(textOf(stored?.safety_days ?? PLANNING_DEFAULTS.safety))
  const [moq, setMoq] = useState(textOf(stored?.min_order_qty ?? 1))
  const [supplier, setSupplier] = useState({ id: stored?.supplier_id ?? '', name: row.supplier })

  const entered = {
    item_code: row.code,
    supplier_name: supplier.name.trim() || null,
    updated_by: user,
    ...(supplier.id && { supplier_id: supplier.id }),
    lead_time_days: Math.round(Number(lead)),
    safety_days: Math.round(Number(safety)),
    min_order_qty: Number(moq),
  }
  const isRight = entered.lead_time_days <= MAX_DAYS && entered.safety_days <= MAX_DAYS && entered.min_order_qty > 0
  const figure = (key: 'lead' | 'safety' | 'moq', value: string, onText: (text: string) => void) => (
    <FieldLabel label={planningText(lang, key)}>
      <AmountInput data-testid={`sc-p-${key}`} value={value} onText={onText} />
    </FieldLabel>
  )
  return (
    <Form
      id="sc-p"
      recordName={row.item.name}
      check={() =>
        isRight
          ? null
          : `${planningText(lang, 'lead')} / ${planningText(lang, 'moq')}: ${planningText(lang, 'params_wrong')}`
      }
      onSave={() => saveSupplyParams({ ...entered, ...editionOf(stored) })}
    >
      <div className="grid gap-x-4 sm:grid-cols-3">
        {figure('lead', lead, setLead)}
        {figure('safety', safety, setSafety)}
        {figure('moq', moq, setMoq)}
      </div>
      <FieldLabel label={planningText(lang, 'supplier')}>
        <PartyNameInput
          data-testid="sc-p-supplier"
          people={suppliers}
          value={supplier.name}
          onParty={(name, id) => setSupplier({ id, name })}
        />
      </FieldLabel>
    </Form>
  )
}
