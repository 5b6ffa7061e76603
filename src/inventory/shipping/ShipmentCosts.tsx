import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { Shipment, ShipmentCost } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { QuickAdd } from '../../foundation/forms/QuickAdd'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { formatRiyals } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { ShipmentSection } from './ShipmentSection'
import type { ShipmentSteps } from './shipmentSteps'
import { SHIPMENT_COST_KINDS, type ShipmentCostKind } from './shippingRules'
import { shipmentCostText, shipmentFaultText, shippingText } from './texts'

interface ShipmentCostsProps {
  shipment: Shipment
  costs: ShipmentCost[]
  steps: Pick<ShipmentSteps, 'addCost' | 'setCostPaid' | 'removeCost'>
  canEdit: boolean
}

const newCost = () => ({ id: uid(), kind: 'freight' as ShipmentCostKind, amount: '', vendor: '' })

/** What a shipment costs, and what of it is paid. */
export function ShipmentCosts({ shipment, costs, steps, canEdit }: ShipmentCostsProps) {
  const { lang } = useLanguage()
  return (
    <ShipmentSection title={shippingText(lang, 'costs')}>
      <p className="text-slate-600">{shippingText(lang, 'costs_note')}</p>
      {costs.length > 0 && (
        <ul className="divide-y divide-slate-100">
          {costs.map(cost => (
            <CostLine key={cost.id} cost={cost} steps={canEdit ? steps : undefined} />
          ))}
        </ul>
      )}
      {canEdit && <CostForm shipment={shipment} onAdd={steps.addCost} />}
    </ShipmentSection>
  )
}

function CostLine({ cost, steps }: { cost: ShipmentCost; steps?: ShipmentCostsProps['steps'] }) {
  const { lang } = useLanguage()
  const { id, kind, vendor, amount, paid } = cost
  return (
    <li data-testid={`ship-cost-${id}`} className="flex items-center gap-3 py-1.5">
      <span className="min-w-0 grow break-words">
        {shipmentCostText(lang, kind)}
        {vendor && (
          <>
            {' · '}
            <bdi>{vendor}</bdi>
          </>
        )}
      </span>
      {steps && !paid && (
        <RowConfirmButton
          testId={`ship-cost-remove-${id}`}
          label={shippingText(lang, 'remove_cost')}
          icon={Trash2}
          onConfirm={() => steps.removeCost(cost)}
        />
      )}
      <bdi dir="ltr" className="w-24 shrink-0 text-right font-medium text-slate-900">
        {formatRiyals(amount)}
      </bdi>
      {steps && (
        <StepButton
          aria-pressed={paid}
          aria-label={shippingText(lang, 'paid')}
          onStep={() => steps.setCostPaid(cost, !paid)}
          look={`${secondaryBtnCls} ${compactBtnCls} w-20 aria-pressed:border-emerald-200 aria-pressed:bg-emerald-50 aria-pressed:text-emerald-800`}
        >
          {paid ? '✓' : shippingText(lang, 'paid')}
        </StepButton>
      )}
    </li>
  )
}

function CostForm({ shipment, onAdd }: { shipment: Shipment; onAdd: ShipmentSteps['addCost'] }) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState(newCost)
  const change = (changes: Partial<typeof draft>) => setDraft(current => ({ ...current, ...changes }))

  async function add() {
    const { amount, vendor, ...cost } = draft
    const added = await onAdd({
      ...cost,
      shipment_id: shipment.id,
      amount: Number(amount),
      vendor: vendor.trim() || null,
    })
    if (added) setDraft(newCost())
  }

  return (
    <QuickAdd
      id="ship-cost"
      label={shippingText(lang, 'add_cost')}
      onAdd={add}
      check={() => (draft.amount && Number.isFinite(Number(draft.amount)) ? null : shipmentFaultText(lang, 'value'))}
      className="grid grid-cols-2 gap-2 sm:grid-cols-[14rem_8rem_1fr_auto] max-sm:*:last:col-span-full"
    >
      <select
        data-testid="ship-cost-kind"
        aria-label={shippingText(lang, 'kind')}
        value={draft.kind}
        onChange={({ target }) => change({ kind: target.value as ShipmentCostKind })}
        className={`${inputCls} max-sm:col-span-full`}
      >
        {SHIPMENT_COST_KINDS.map(kind => (
          <option key={kind} value={kind}>
            {shipmentCostText(lang, kind)}
          </option>
        ))}
      </select>
      <AmountInput
        data-testid="ship-cost-amount"
        aria-label={shippingText(lang, 'amount')}
        placeholder={shippingText(lang, 'amount')}
        value={draft.amount}
        onText={amount => change({ amount })}
      />
      <input
        data-testid="ship-cost-vendor"
        aria-label={shippingText(lang, 'vendor')}
        placeholder={shippingText(lang, 'vendor')}
        value={draft.vendor}
        onChange={({ target }) => change({ vendor: target.value })}
        className={inputCls}
      />
    </QuickAdd>
  )
}
