import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { todayISO } from '../../foundation/text/dates'
import { BankAccountForm } from './BankAccountForm'
import { ManualMovementForm } from './ManualMovementForm'
import { OwnMoneyForm } from './OwnMoneyForm'

const tea = { id: expect.any(String), description: 'Tea', date: todayISO(), method: 'cash', terminal: '' }

test.each<[string, Record<string, string>, 'movement' | 'expense', object]>([
  ['money in', {}, 'movement', { ...tea, ref: '', amount: 12.5 }],
  [
    'money out of a bank account',
    { flow: 'out', method: 'bank', terminal: 'SNB' },
    'movement',
    { ...tea, ref: '', amount: -12.5, method: 'bank', terminal: 'SNB' },
  ],
  [
    'what was spent',
    { terminal: 'Till', flow: 'out', category: 'Rent' },
    'expense',
    { ...tea, amount: 12.5, terminal: 'Till', category: 'Rent' },
  ],
  [
    'money in after all',
    { flow: 'out', category: 'Rent', method: 'bank', terminal: 'SNB', '2 flow': 'in', '2 method': 'cash' },
    'movement',
    { ...tea, ref: '', amount: 12.5 },
  ],
  ['money out by its minus', { amount: '-12.5' }, 'movement', { ...tea, ref: '', amount: -12.5 }],
  ['money out by a minus behind it', { amount: '12.5-' }, 'movement', { ...tea, ref: '', amount: -12.5 }],
  ['nothing at all', { amount: '0' }, 'movement', { ...tea, ref: '', amount: 0 }],
])('a manual movement: %s', async (_, entries, kind, saved) => {
  const save = { movement: vi.fn().mockResolvedValue(null), expense: vi.fn().mockResolvedValue(null) }
  show(
    <ManualMovementForm
      onSaveManual={save.movement}
      onSaveExpense={save.expense}
      knownVaults={['Till']}
      bankAccountNames={['SNB']}
    />,
  )
  type('cash-manual-desc', 'Tea ')
  type('cash-manual-amount', '12.5')
  for (const [name, value] of Object.entries(entries)) type(`cash-manual-${name.replace('2 ', '')}`, value)
  click('cash-manual-save')
  await vi.waitFor(() => expect(save[kind]).toHaveBeenCalledOnce())
  expect([...save.movement.mock.calls, ...save.expense.mock.calls]).toEqual([[saved]])
  // Nothing was saved, and all that was typed is still there.
  expect(field('cash-manual-desc').value).toBe('Tea ')
})

test('own money moves from one place to another, also before any was named', async () => {
  const sent: object[] = []
  tenantContext.set({ id: crypto.randomUUID(), scoped: true })
  vi.stubGlobal('fetch', async (address: string, { body }: { body?: string }) => {
    if (!address.endsWith('move_own_money')) return Response.json([])
    sent.push(JSON.parse(body ?? '').p_transfer)
    return Response.json({ id: 'moved' })
  })
  show(<OwnMoneyForm />)
  type('own-money-amount', '700')
  for (const side of ['from', 'to']) type(`own-money-${side}`, 'cash ')
  click('own-money-save')
  await screen.findByText('Choose two different places')
  type('own-money-to', 'bank ')
  click('own-money-save')
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  expect(sent[0]).toMatchObject({ amount: 700, from_method: 'cash', to_method: 'bank', date: todayISO() })
  vi.unstubAllGlobals()
})

test.each([
  [' snb', '', /exists/],
  ['Riyad', 'SA038000000060801016751', /24 characters/],
  ['Riyad', 'SA0380000000608010167510', /a digit is wrong/],
  ['Riyad', 'sa03 8000 0000 6080 1016 7519', null],
  ['Riyad', '', null],
])('a bank account "%s" with the IBAN "%s"', async (name, iban, fault) => {
  const onSave = vi.fn().mockResolvedValue({})
  show(<BankAccountForm onSave={onSave} existingNames={['SNB']} />)
  type('bank-name', name)
  type('bank-iban', iban)
  type('bank-swift', ' rjhisari')
  click('bank-form-save')
  if (fault) {
    expect((await screen.findByTestId('bank-form-error')).textContent).toMatch(fault)
    expect(onSave).not.toHaveBeenCalled()
  } else {
    const stored = iban && 'SA0380000000608010167519'
    expect(onSave).toHaveBeenCalledWith({ bank_name: 'Riyad', iban: stored, swift_code: 'RJHISARI' })
  }
})

test('an IBAN proposes its bank, unless the account has a name', () => {
  show(<BankAccountForm onSave={vi.fn()} existingNames={[]} />)
  type('bank-iban', 'sa03 8000 0000 6080 1016 7519')
  expect(field('bank-name').value).toBe('مصرف الراجحي')
  type('bank-iban', 'SA4420000001234567891234')
  expect(field('bank-name').value).toBe('مصرف الراجحي')
})
