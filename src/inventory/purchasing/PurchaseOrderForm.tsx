import { useEffect, useState } from 'react'
import { editionOf } from '../../foundation/backend/edition'
import type { PurchaseOrder, Supplier } from '../../foundation/backend/schema'
import { useTypedText } from '../../foundation/backend/serverPages'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { DateInput } from '../../foundation/forms/fields'
import { type People, useKnown } from '../../foundation/records/peopleFinder'
import { useStore } from '../../foundation/store'
import { vatDigits } from '../../foundation/tax/taxDataIssues'
import { useLanguage } from '../../foundation/text/language'
import type { LineColumns } from '../documentLines/DocumentLineRow'
import type { Items } from '../itemSearch'
import { PurchaseForm } from './PurchaseForm'
import { orderDraft, purchaseStore } from './purchaseDraft'
import type { NewOrder } from './purchaseSteps'

interface PurchaseOrderFormProps {
  /** Stores the order; null when it wasn't stored. */
  onSave: (order: NewOrder) => Promise<PurchaseOrder | null>
  onClose: () => void
  suppliers: People<Supplier>
  inventory: Items
  /** A draft to change. */
  initial?: PurchaseOrder
}

const LINE_COLUMNS: LineColumns = { price: 'cost_price' }

export function PurchaseOrderForm({ onSave, initial, suppliers, ...form }: PurchaseOrderFormProps) {
  const { t } = useLanguage()
  const [draft] = useState(() => purchaseStore(orderDraft(initial)))
  const { expected_date: expected, supplier_id, supplier_name } = useStore(draft, order => order)
  const typed = useTypedText(supplier_name) ?? ''
  const supplier = useKnown(suppliers, supplier_id || typed)
  const taxNumber = supplier === undefined ? undefined : vatDigits(supplier?.tax_number)
  useEffect(() => {
    if (taxNumber !== undefined) draft.set({ supplier_tax_number: taxNumber })
  }, [draft, taxNumber])

  return (
    <PurchaseForm
      id="po"
      draft={draft}
      suppliers={suppliers}
      columns={LINE_COLUMNS}
      onSave={order => onSave({ ...order, ...editionOf(initial), expected_date: expected || null, status: 'draft' })}
      freightNote={t('freight_mac_note')}
      dateFields={
        <div className="lg:col-span-2">
          <FieldLabel label={t('expected_date')}>
            <DateInput
              name="expected_date"
              data-testid="po-expected"
              value={expected}
              onChange={({ target }) => draft.set({ expected_date: target.value })}
            />
          </FieldLabel>
        </div>
      }
      {...form}
    />
  )
}
