import { fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { show } from '../../../tests/screen'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { BranchScopePicker } from './BranchScopePicker'
import { givenPermissions } from './givenPermissions'

afterEach(() => vi.unstubAllGlobals())

function Rights({ stored, onValue }: { stored: unknown; onValue: (value: unknown) => void }) {
  const [held, setHeld] = useState(stored)
  const keep = (value: unknown) => {
    setHeld(value)
    onValue(value)
  }
  return <BranchScopePicker value={held} onChange={keep} />
}

test('whoever is kept to branches that were closed or deleted can be given all of them again', async () => {
  tenantContext.set({ id: 't', scoped: true, org: true })
  const branches = [
    { id: 'olaya', name: 'Olaya', active: false },
    { id: 'malaz', name: 'Malaz', active: true },
    { id: 'never', name: 'Never his', active: false },
  ]
  vi.stubGlobal('fetch', async () => Response.json(branches))
  const onValue = vi.fn()
  show(<Rights stored={{ ver: 2, views: ['pos'], branches: ['olaya', 'deleted'] }} onValue={onValue} />)
  await screen.findByLabelText('Malaz')
  const offered = screen.getAllByRole<HTMLInputElement>('checkbox')
  expect(offered.map(({ labels, checked }) => [labels?.[0].textContent, checked])).toEqual([
    ['Olaya (closed)', true],
    ['Malaz', false],
    ['Deleted branch', true],
  ])
  for (const name of ['Olaya (closed)', 'Deleted branch']) fireEvent.click(screen.getByLabelText(name))
  expect(givenPermissions(onValue.mock.lastCall?.[0]).branches ?? []).toEqual([])
  expect(screen.queryByLabelText('Deleted branch')).toBeNull()
})
