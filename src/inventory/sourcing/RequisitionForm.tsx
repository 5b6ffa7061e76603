import { Plus, X } from 'lucide-react'
import { useState } from 'react'
import { filterBranchScope } from '../../foundation/access/scopes'
import type { Branch, InventoryItem, PurchaseRequisition, Warehouse } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/kit/AmountInput'
import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { Form } from '../../foundation/kit/Form'
import { SuggestInput } from '../../foundation/kit/SuggestInput'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { activeOrgRecords, defaultOrgRecord } from '../../foundation/reference/orgEngine'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { itemSearch } from '../itemSearch'
import type { PurchaseLine } from '../jsonColumns'
import { newPurchaseLine } from '../purchasing/purchaseRules'
import { validateRequisition } from './quotes'
import type { SourcingSteps } from './sourcingSteps'
import { sourcingText } from './texts'

/** Branches and warehouses, where the company keeps them apart. */
export interface OrgUnits {
  branches: Branch[]
  warehouses: Warehouse[]
}

interface RequisitionFormProps {
  requesterName: string
  department: string
  org: OrgUnits | null
  items: InventoryItem[]
  onSave: SourcingSteps['saveRequisition']
}

const SUGGESTIONS = 8

/** Tells what is needed. */
export function RequisitionForm({ requesterName, department, org, items, onSave }: RequisitionFormProps) {
  const { lang } = useLanguage()
  const branches = filterBranchScope(org?.branches)
  const [draft, setDraft] = useState(() => ({
    id: uid(),
    requester_name: requesterName,
    department,
    branch_id: defaultOrgRecord(branches)?.id ?? '',
    warehouse_id: defaultOrgRecord(org?.warehouses ?? [])?.id ?? '',
  }))
  const [lines, setLines] = useState(() => [newPurchaseLine()])

  const change = (changes: Partial<typeof draft>) => setDraft(current => ({ ...current, ...changes }))
  const changeLine = (id: string, changes: Partial<PurchaseLine>) =>
    setLines(current => current.map(line => (line.id === id ? { ...line, ...changes } : line)))

  const stock = itemSearch(items)
  const suggest = (text: string) =>
    stock.search(text, SUGGESTIONS).map(({ id, code, name }) => ({ value: code || id, label: name }))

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
  const unitField = (key: 'branch_id' | 'warehouse_id', units: (Branch | Warehouse)[], none: string) => (
    <select
      data-testid={`pr-${key}`}
      value={draft[key]}
      // The warehouses are those of the branch.
      onChange={({ target }) =>
        change(key === 'branch_id' ? { branch_id: target.value, warehouse_id: '' } : { warehouse_id: target.value })
      }
      className={inputCls}
    >
      <option value="">{none}</option>
      {units.map(({ id, name }) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </select>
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
      {org && (
        <div data-testid="pr-org" className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={sourcingText(lang, 'branch')}>
            {unitField('branch_id', activeOrgRecords(branches), '—')}
          </FieldLabel>
          <FieldLabel label={sourcingText(lang, 'warehouse')}>
            {unitField('warehouse_id', activeOrgRecords(org.warehouses, draft.branch_id), '—')}
          </FieldLabel>
        </div>
      )}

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
                suggest={suggest}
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
