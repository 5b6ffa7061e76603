import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { click, show, type } from '../../../tests/screen'
import type { Employee } from '../../foundation/backend/schema'
import { addDays } from '../../foundation/text/dates'
import { withoutMarks } from '../../foundation/text/ltr'
import { DocumentExpiryAlerts } from './DocumentExpiryAlerts'

const person = (columns: Partial<Employee>) => ({ id: columns.name, active: true, ...columns }) as Employee
const shown = (testId: string) => withoutMarks(screen.queryByTestId(testId)?.textContent ?? '')

test('papers that run out are told one by one, for a department too', () => {
  const soon = addDays(10)
  show(
    <DocumentExpiryAlerts
      employees={[
        person({ name: 'Sara', department: 'Sales', iqama_expiry: soon }),
        person({ name: 'Omar', department: 'Stores', kafala_end: soon }),
        person({ name: 'Huda', department: 'Office' }),
      ]}
    />,
  )
  expect(shown('expiry-alerts')).toContain('2')
  click('expiry-show')
  expect(shown('expiry-documents')).toContain(`Sara's Iqama expires in 10 days (${soon})`)
  expect(shown('expiry-contracts')).toContain("Omar's sponsorship/contract ends in 10 days")

  type('expiry-department', 'Stores')
  expect([shown('expiry-documents'), shown('expiry-contracts')]).toEqual(['', expect.stringContaining('Omar')])
  type('expiry-department', 'Office')
  expect([shown('expiry-documents'), shown('expiry-contracts')]).toEqual(['', ''])
})

test('where nothing runs out, nothing is said', () => {
  show(<DocumentExpiryAlerts employees={[person({ name: 'Sara', iqama_expiry: addDays(61) })]} />)
  expect(screen.queryByTestId('expiry-alerts')).toBeNull()
})
