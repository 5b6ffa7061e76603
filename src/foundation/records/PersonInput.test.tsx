/*
 * Checks that a person field offers only active employees, yet still names a saved one who has
 * left or is no longer registered. A small parent holds the chosen id, and the employees go into
 * the shared table that the field reads.
 */
import { act, fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { field, show, type } from '../../../tests/screen'
import type { Employee } from '../backend/schema'
import { sharedTables } from '../backend/sharedTables'
import { PersonInput } from './PersonInput'

/**
 * Both match "sara", the first by name_en and the second by name, so only the active flag keeps
 * the second out of the suggestions.
 */
const employees = [
  { id: '1', name: 'سارة', name_en: 'Sara', job_title: 'Driver', employee_code: 'E-1', active: true },
  { id: '2', name: 'Sara Old', name_en: null, job_title: 'Driver', employee_code: 'E-2', active: false },
] as Employee[]

function Field({ saved = '', onChoose }: { saved?: string; onChoose?: (id: string, name: string) => void }) {
  const [value, setValue] = useState(saved)
  return (
    <PersonInput
      kind="employee"
      data-testid="who"
      value={value}
      knownAs="Omar"
      onChoose={(id, name) => {
        setValue(id)
        onChoose?.(id, name)
      }}
    />
  )
}

function showField(props: Parameters<typeof Field>[0]) {
  // The rows arrive after the first render, so the field must also catch up with a register that
  // loads late.
  show(<Field {...props} />)
  act(() => sharedTables.employees.actions.setRows(employees))
}

test('an employee is found by either name, and whoever left isn’t', async () => {
  const onChoose = vi.fn()
  showField({ onChoose })
  fireEvent.focus(field('who'))
  type('who', 'sara')
  const [found, ...others] = await screen.findAllByRole('option')
  expect(others).toEqual([])
  fireEvent.click(found)
  expect(onChoose).toHaveBeenLastCalledWith('1', 'سارة')
})

// An inactive employee is still described from his row. An id without a row falls back to knownAs.
test.each([
  ['who left', '2', /Sara Old.*Driver.*E-2/],
  ['whom the register doesn’t know any more', 'gone', /^Omar$/],
])('an employee %s still has his name', (_, saved, name) => {
  showField({ saved })
  expect(field('who').value).toMatch(name)
})
