import { screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { ALL_VIEWS } from '../../foundation/access/views'
import type { Employee } from '../../foundation/backend/schema'
import { PermissionMatrix } from './PermissionMatrix'

interface FormProps {
  stored: unknown
  copySources?: Employee[]
  onValue: (value: unknown) => void
}

/** Keeps what the matrix gives. */
function RightsForm({ stored, copySources, onValue }: FormProps) {
  const [held, setHeld] = useState(stored)
  const keep = (value: unknown) => {
    setHeld(value)
    onValue(value)
  }
  return <PermissionMatrix value={held} onChange={keep} copySources={copySources} />
}

/** Shows these rights, and tells what became of them. */
function given(stored: unknown, copySources?: Employee[]) {
  let latest = stored
  const onValue = (value: unknown) => {
    latest = value
  }
  show(<RightsForm {...{ stored, copySources, onValue }} />)
  return () => latest
}

const FULL = {
  ...{ ver: 2, views: ['crm', 'mobile_devices'], approvals: ['hr'] },
  ...{ grants: ['requests.oversight'], branches: ['b1'] },
}

test.each([
  [
    'all views, not the mobile app',
    'perm-all',
    { views: [...ALL_VIEWS, 'mobile_devices'], approvals: ['hr', 'warehouse', 'finance'] },
  ],
  ['nothing but grants and branches', 'perm-none', { views: [], approvals: [] }],
  ['one more, in its place', 'perm-sales', { views: ['sales', 'crm', 'mobile_devices'] }],
  ['no grant', 'perm-grant-requests.oversight', { grants: undefined }],
])('one click leaves %s', (_, button, changes) => {
  const value = given(FULL)
  click(button)
  expect(value()).toEqual({ ...FULL, ...changes })
})

test('a group is half chosen, then whole, then not at all', () => {
  const value = given({ ver: 2, views: ['sales'] })
  const group = field('perm-group-navgrp_sales')
  expect([group.checked, group.indeterminate]).toEqual([false, true])
  click('perm-group-navgrp_sales')
  expect([group.checked, group.indeterminate]).toEqual([true, false])
  expect(value()).toMatchObject({ views: ['sales', 'invoices'] })
  click('perm-group-navgrp_sales')
  expect(value()).toMatchObject({ views: [] })
})

test('a colleague’s rights take the place of all others', () => {
  const colleague = { id: 'omar', name: 'Omar', permissions: { views: ['crm'] } } as Employee
  const value = given(FULL, [colleague])
  type('perm-copy', 'omar')
  expect(value()).toEqual({ ver: 2, views: ['sales', 'crm', 'marketing'], approvals: [] })
  expect(field('perm-copy').value).toBe('')
})

test.each([
  ['no screen takes an approval', { views: ['dashboard'] }, [undefined, undefined, undefined]],
  [
    'a screen is told where its approval is ticked, also one that any of them opens',
    { views: ['scm', 'purchases'] },
    [
      'Purchase orders',
      'Requisitions & RFQs, Purchase orders, Evaluation & compliance, Stocktake, Purchase returns, Replenishment, Shipments',
      'Purchase orders, Purchase bills, Supplier payables & payments',
    ],
  ],
  [
    'a module all of whose buttons it shows bears its own name',
    { views: ['restaurant', 'contracting'] },
    ['Restaurant', 'Restaurant', 'Restaurant, Contracting'],
  ],
])('%s', (_, rights, expected) => {
  given({ ver: 2, ...rights })
  const told = (department: string) =>
    screen.queryByTestId(`perm-opens-${department}`)?.textContent?.replace('Also shows buttons in: ', '')
  expect(['hr', 'warehouse', 'finance'].map(told)).toEqual(expected)
})
