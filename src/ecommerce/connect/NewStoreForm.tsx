/*
 * Adds a store through a short form. What is typed is held as form state and turned into a table
 * row on each render, and that one row serves for the record's name, the check and the insert.
 * Form runs the steps; this component only supplies them.
 */
import { useState } from 'react'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Form } from '../../foundation/forms/Form'
import { useLanguage } from '../../foundation/text/language'
import { ecomRefusal } from '../refusals'
import { newStoreForm, storeRowFromForm, validateStore } from '../storeForm'
import { StoreBasicFields } from '../stores/StoreBasicFields'
import { storeTable } from '../storeTables'
import { useConnectText } from './texts'

interface NewStoreFormProps {
  onSaved: () => void
  /** None as long as there is nothing else to do. */
  onClose?: () => void
}

/** A store with what its connection needs; the rest is set later. */
export function NewStoreForm({ onSaved, onClose }: NewStoreFormProps) {
  const { lang } = useLanguage()
  const text = useConnectText()
  const { rows: stores, insertRow } = useKeptTable(storeTable)
  const [form, setForm] = useState(newStoreForm)
  // Derived and never stored, so the check can't look at other values than those that are
  // inserted.
  const row = storeRowFromForm(form)
  return (
    <DashCard title={text('first_store')}>
      <p className="mb-3 text-slate-600 text-sm">{text('first_store_note')}</p>
      <Form
        id="ecg-store"
        recordName={row.name}
        saveLabel={text('save_store')}
        check={() => {
          // The existing stores are passed along for comparison. A fault is a code that
          // ecomRefusal puts into words; without one the falsy result goes back as it is.
          const fault = validateStore(row, stores)
          return fault && ecomRefusal(lang, fault)
        }}
        onSave={async () => {
          // The parent hears of the store only if the insert gave something back. The result is
          // returned in either case, so that Form learns how it ended.
          const saved = await insertRow(row)
          if (saved) onSaved()
          return saved
        }}
        onClose={onClose}
      >
        <div className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-3">
          <StoreBasicFields form={form} set={changes => setForm({ ...form, ...changes })} />
        </div>
      </Form>
    </DashCard>
  )
}
