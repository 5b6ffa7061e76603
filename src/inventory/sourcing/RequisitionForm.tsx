import { useState } from 'react'
import type { PurchaseRequisition } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { inputCls } from '../../foundation/kit/theme'
import { defaultUnits, OrgUnitFields, type OrgUnits } from '../../foundation/records/OrgUnitFields'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { ItemLineFields } from '../ItemLineFields'
import type { Items } from '../itemSearch'
import { newPurchaseLine } from '../purchasing/purchaseRules'
import { validateRequisition } from './quotes'
import type { SourcingSteps } from './sourcingSteps'
import { sourcingText } from './texts'

interface RequisitionFormProps {
  requesterName: string
  department: string
  org: OrgUnits | null
  items: Items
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

      <ItemLineFields
        needsOne
        lines={lines}
        onChange={setLines}
        newLine={newPurchaseLine}
        items={items}
        takes={item => ({ item_code: item ? item.code || item.id : '' })}
        labels={{
          description: sourcingText(lang, 'item'),
          qty: sourcingText(lang, 'qty'),
          add: sourcingText(lang, 'add_line'),
        }}
        testId={field => `pr-line-${field}`}
        addTestId="pr-add-line"
      />
    </Form>
  )
}
