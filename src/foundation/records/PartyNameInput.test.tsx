/*
 * Checks how a typed name is matched with the register, through a small parent that keeps the name
 * and id it is given. Typing reports a name with the id found for it, and leaving the field
 * replaces the spelling with the registered one.
 */
import { fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { field, show, type } from '../../../tests/screen'
import { PartyNameInput } from './PartyNameInput'

/**
 * The newer of the two namesakes stands first, so list order alone can't pick the older one. The
 * older has no code, which makes its suggestion show the phone instead.
 */
const customers = [
  { id: 'amal', name: 'شركة الأمل', code: 'C-1', phone: null, tax_number: null },
  { id: 'new', name: 'محمد العتيبي', code: 'C-9', phone: null, tax_number: null, created_at: '2026-02-02' },
  { id: 'old', name: 'محمد العتيبي', code: '', phone: '0500000001', tax_number: null, created_at: '2025-01-01' },
]

function Field() {
  const [party, setParty] = useState({ id: '', name: '' })
  return (
    <>
      <PartyNameInput
        people={customers}
        data-testid="who"
        value={party.name}
        onParty={(name, id) => setParty({ id, name })}
      />
      <output data-testid="id">{party.id}</output>
    </>
  )
}
const known = () => [field('who').value, field('id').textContent]

// The third name has a word more than the registered one, so it stays as typed and gets no id.
test.each([
  ['without its hamza', 'شركه الامل', ['شركة الأمل', 'amal']],
  ['with marks that nobody sees', '\u200fشركة  الأمل\u00a0', ['شركة الأمل', 'amal']],
  ['by more than letters', 'شركة الأمل للتجارة', ['شركة الأمل للتجارة', '']],
  ['of two, who means the older one', 'محمد العتيبى', ['محمد العتيبي', 'old']],
])('a name that is spelled otherwise takes that of the register: %s', (_, typed, expected) => {
  show(<Field />)
  type('who', typed)
  fireEvent.blur(field('who'))
  expect(known()).toEqual(expected)
})

test('two of one name are told apart by code or phone, and the chosen one is kept', () => {
  show(<Field />)
  type('who', 'محمد')
  expect(screen.getAllByRole('option').map(({ textContent }) => textContent)).toEqual([
    'محمد العتيبيC-9',
    'محمد العتيبي0500000001',
  ])
  fireEvent.click(screen.getAllByRole('option')[0])
  // Looking the name up again would give the older namesake. The spelling already equals the
  // register's, so blur reports nothing and the chosen id stays.
  fireEvent.blur(field('who'))
  expect(known()).toEqual(['محمد العتيبي', 'new'])
})
