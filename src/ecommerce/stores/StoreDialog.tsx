/*
 * Edits one store or creates a new one in a modal form. The form state is filled once from the
 * store or from the defaults, StoreBasicFields and the other inputs change it through set, and
 * storeRowFromForm turns it into a table row on each render. That same row is checked by
 * validateStore and then inserted or used for an update, so what was checked is what is saved.
 */
import { useState } from 'react'
import { changedFields } from '../../foundation/backend/changedFields'
import type { EcomStore } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls } from '../../foundation/kit/theme'
import { OrgUnitFields, useOrgUnits } from '../../foundation/records/OrgUnitFields'
import { useLanguage } from '../../foundation/text/language'
import { ecomRefusal } from '../refusals'
import { STORE_ENVIRONMENTS, STORE_STATUSES } from '../statuses'
import { newStoreForm, storeFormOf, storeRowFromForm, validateStore } from '../storeForm'
import { storeTable } from '../storeTables'
import { StoreBasicFields } from './StoreBasicFields'
import { useStoreText } from './texts'

interface StoreDialogProps {
  /** None for a new one. */
  store?: EcomStore
  onClose: () => void
}

export function StoreDialog({ store, onClose }: StoreDialogProps) {
  const { lang } = useLanguage()
  const text = useStoreText()
  // The list is needed beside the two write functions because validation takes the stores already
  // loaded.
  const { rows: stores, insertRow, updateRow } = useKeptTable(storeTable)
  const org = useOrgUnits()
  // The initialiser runs on the first render only, so a refresh of the table while the dialog is
  // open does not overwrite what was typed.
  const [form, setForm] = useState(() => (store ? storeFormOf(store) : newStoreForm()))
  // Builds on the form of this render. Two calls in one event would both start from the same form
  // and the later would drop the changes of the earlier, so fields that change together belong in
  // one call.
  const set = (changes: Partial<typeof form>) => setForm({ ...form, ...changes })
  const row = storeRowFromForm(form)

  function check() {
    // The id is that of the store being edited and undefined for a new one. It is passed along
    // with the whole list, which includes the edited store itself.
    const fault = validateStore({ ...row, id: store?.id }, stores)
    // No fault passes through as it is; otherwise the fault is turned into a message in the
    // language of the page.
    return fault && ecomRefusal(lang, fault)
  }

  // An edit goes through changedFields with the stored row, while a new store is inserted whole.
  // The organisation fields appear only once useOrgUnits gives something, and they write to the
  // same form through set.
  return (
    <Modal open wide title={text(store ? 'edit_store' : 'new_store')} onClose={onClose}>
      <Form
        id="ecs"
        recordName={row.name}
        check={check}
        onSave={() => (store ? updateRow(store.id, changedFields(store, row)) : insertRow(row))}
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          <StoreBasicFields form={form} set={set} />
          <FieldLabel label={text('env')}>
            <ChoiceSelect
              data-testid="ecs-env"
              choices={STORE_ENVIRONMENTS}
              value={form.env}
              onChoose={env => set({ env })}
            />
          </FieldLabel>
          <FieldLabel label={text('status')}>
            <ChoiceSelect
              data-testid="ecs-status"
              choices={STORE_STATUSES}
              value={form.status}
              onChoose={status => set({ status })}
            />
          </FieldLabel>
          <CheckField
            testId="ecs-vat"
            label={text('include_vat')}
            checked={form.prices_include_vat}
            onChange={prices_include_vat => set({ prices_include_vat })}
            className="sm:mt-7"
          />
        </div>
        {org && <OrgUnitFields id="ecs" org={org} chosen={form} onChange={set} />}
        <FieldLabel label={text('notes')}>
          <textarea
            rows={2}
            data-testid="ecs-notes"
            value={form.notes}
            onChange={({ target }) => set({ notes: target.value })}
            className={inputCls}
          />
        </FieldLabel>
      </Form>
    </Modal>
  )
}
