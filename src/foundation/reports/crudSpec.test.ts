/*
 * Checks that fields without a default start as an empty text or list, that `null` counts as no
 * default, and that 0 and `false` are kept.
 */
import { expect, test } from 'vitest'
import { defaultFormValues } from './crudSpec'

test('a new form is empty where its fields name no default', () => {
  const fields = [
    { key: 'qty', type: 'number' as const },
    { key: 'items', type: 'lines' as const },
    { key: 'note', default: null },
    { key: 'discount', type: 'number' as const, default: 0 },
    { key: 'active', default: false },
  ]
  expect(defaultFormValues(fields)).toEqual({ qty: '', items: [], note: '', discount: 0, active: false })
})
