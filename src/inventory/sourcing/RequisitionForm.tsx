import { Plus, X } from 'lucide-react'
import { useState } from 'react'
import type { InventoryItem, PurchaseRequisition } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/kit/AmountInput'
import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { Form } from '../../foundation/kit/Form'
import { defaultUnits, OrgUnitFields, type OrgUnits } from '../../foundation/kit/OrgUnitFields'
import { SuggestInput } from '../../foundation/kit/SuggestInput'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { itemSearch } from '../itemSearch'
import type { PurchaseLine } from '../jsonColumns'
import { newPurchaseLine } from '../purchasing/purchaseRules'
import { validateRequisition } from './quotes'
import type { SourcingSteps } from './sourcingSteps'
import { sourcingText } from './texts'

interface RequisitionFormProps {
  requesterName: string
  department: string
  org: OrgUnits | null
  items: InventoryItem[]
  onSave: SourcingSteps['saveRequisition']
}

/** Tells what is needed. */
export function RequisitionForm({ requesterName, department, org, items, onSave }: RequisitionFormProps) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState(() => ({
    id: uid(),
    requester_name: requesterName,
    department,
    ...defaultUnits(org),
  }))
  const [lines, setLines] = useState(() => [newPurchaseLine()])

  const change = (changes: Partial<typeof draft>) => setDraft(current => ({ ...current, ...changes }))
  const changeLine = (id: string, changes: Partial<PurchaseLine>) =>
    setLines(current => current.map(line => (line.id === id ? { ...line, ...changes } : line)))

  const stock = itemSearch(items)

  function describe(line: PurchaseLine, text: string, chosen: boolean) {
    const item = chosen ? stock.byCode(text) : undefined
    changeLine(
      line.id,
      item ? { description: item.name, item_code: item.code || item.id } : { description: text, item_code: '' },
    )
  }

  const textField = (key: 'requester_name' | 'department') => (
    <input value={draft[key]} onChange={({ target }) => change({ [key]: target.value })} className={inputCls} />
  )

  return (
    <Form
      id="pr"
      recordName={saved => (saved as PurchaseRequisition).number}
      check={() => (validateRequisition(lines) ? null : sourcingText(lang, 'lines_wrong'))}
      onSave={() =>
        onSave({
          ...draft,
          department: draft.department.trim() || null,
          branch_id: draft.branch_id || null,
          warehouse_id: draft.warehouse_id || null,
          lines: validateRequisition(lines) ?? [],
        })
      }
    >
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={sourcingText(lang, 'requester')}>{textField('requester_name')}</FieldLabel>
        <FieldLabel label={sourcingText(lang, 'department')}>{textField('department')}</FieldLabel>
      </div>
      {org && <OrgUnitFields id="pr" org={org} chosen={draft} onChange={change} />}

      <div aria-hidden className="mb-1.5 flex gap-2 text-sm font-medium text-slate-600">
        <span className="min-w-0 grow">{sourcingText(lang, 'item')}</span>
        <span className="w-24 shrink-0">{sourcingText(lang, 'qty')}</span>
        <span className="w-8 shrink-0 pointer-coarse:w-10" />
      </div>
      <div className="grid justify-items-start gap-2">
        {lines.map(line => (
          <div key={line.id} className="flex w-full items-center gap-2">
            <div className="min-w-0 grow">
              <SuggestInput
                data-testid="pr-line-desc"
                aria-label={sourcingText(lang, 'item')}
                value={line.description}
                suggest={stock.suggest}
                onText={(text, chosen) => describe(line, text, chosen)}
              />
            </div>
            <div className="w-24 shrink-0">
              <AmountInput
                data-testid="pr-line-qty"
                aria-label={sourcingText(lang, 'qty')}
                value={line.qty}
                onText={qty => changeLine(line.id, { qty })}
              />
            </div>
            <button
              type="button"
              aria-label={sourcingText(lang, 'remove_line')}
              disabled={lines.length === 1}
              onClick={() => setLines(lines.filter(other => other !== line))}
              className={iconBtnCls}
            >
              <X aria-hidden className="size-4" />
            </button>
          </div>
        ))}
        <button
          type="button"
          data-testid="pr-add-line"
          onClick={() => setLines([...lines, newPurchaseLine()])}
          className={secondaryBtnCls}
        >
          <Plus aria-hidden className="size-4" />
          {sourcingText(lang, 'add_line')}
        </button>
      </div>
    </Form>
  )
}
