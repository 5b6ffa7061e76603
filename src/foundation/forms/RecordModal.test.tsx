/*
 * Renames a record through its dialog and waits for the one toast that carries the name typed, not
 * the title given.
 */
import { waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { click, show, type } from '../../../tests/screen'
import { onToast } from '../kit/notices/toasts'
import { RecordModal } from './RecordModal'

test('whoever renames a record is told its new name', async () => {
  const told: string[] = []
  onToast(({ message }) => told.push(message))
  const record = { fields: [{ key: 'name' as const, label: 'Name' }], record: { name: 'Noor' } }
  show(<RecordModal open title="Noor" {...record} onSave={async () => true} onClose={() => {}} />)
  click('record-mode')
  type('record-f-name', 'Noor Trading')
  click('record-save')
  // The list is compared as a whole, so a second toast would fail this too.
  await waitFor(() => expect(told).toEqual([expect.stringContaining('Noor Trading')]))
})
