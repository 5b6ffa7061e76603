/*
 * Renders the card for several employees and checks the same facts twice: on the screen and in the
 * HTML handed to the printer. Printing is mocked, so `printed` clicks the button and parses the
 * HTML that the mock received. The last test covers the two ways out of the card, copying the link
 * and going to the till.
 */
import { screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, field, show } from '../../../../tests/screen'
import type { Branch, PosRegister, RegisterAccess } from '../../../foundation/backend/schema'
import { onToast } from '../../../foundation/kit/notices/toasts'
import { printHtmlInFrame } from '../../../foundation/paper/printFrame'
import { CashierCard } from './CashierCard'
import type { CardEmployee } from './cashier'

// Stands in for the print frame, so that a click on print leaves its HTML in the mock's calls.
vi.mock('../../../foundation/paper/printFrame', () => ({ printHtmlInFrame: vi.fn() }))
// `printed` reads the first call, so calls left over from an earlier test would give it the wrong
// page.
beforeEach(() => vi.mocked(printHtmlInFrame).mockClear())
afterEach(() => vi.unstubAllGlobals())

const grant = (fields: Partial<RegisterAccess>) =>
  ({ role: 'cashier', discount_limit_pct: null, ...fields }) as RegisterAccess
/**
 * The second grant is turned off and names a register missing from REGISTERS, so it must still be
 * listed, with a dash for its code. The third belongs to somebody else and must not appear.
 */
const GRANTS = [
  grant({
    id: '1',
    employee_id: 'sami',
    register_id: 'front',
    role: 'supervisor',
    discount_limit_pct: 15,
    can_return: true,
  }),
  grant({ id: '2', employee_id: 'sami', register_id: 'gone', active: false }),
  grant({ id: '3', employee_id: 'noor', register_id: 'front' }),
]
/**
 * The markup in the name is deliberate: it survives in the text of the parsed page as long as it
 * was escaped, and would vanish as a tag otherwise.
 */
const REGISTERS = [{ id: 'front', code: 'BR01-POS01', name: 'Front <b>' }] as PosRegister[]
const BRANCHES = [{ id: 'mall', name: 'Mall' }] as Branch[]

const card = (employee: CardEmployee, onGo?: () => void, onClose = () => {}) =>
  show(<CashierCard open {...{ employee, onGo, onClose }} grants={GRANTS} registers={REGISTERS} branches={BRANCHES} />)
function printed() {
  click('cashier-print')
  return new DOMParser().parseFromString(vi.mocked(printHtmlInFrame).mock.calls[0][0], 'text/html')
}

test('the card tells the registers of its cashier alone, those that were turned off too', () => {
  card({ id: 'sami', full_name: 'Sami', branch_id: 'mall' })
  expect(screen.getAllByTestId('cashier-grant').map(({ textContent }) => textContent)).toEqual([
    'BR01-POS01Front <b>SupervisorCap: 15%refund',
    '—CashierCap: register',
  ])
  // Without onGo there is nowhere to lead to, so the button is left out.
  expect(screen.queryByTestId('cashier-open-pos')).toBeNull()

  const page = printed()
  expect([...page.querySelectorAll('tbody tr')].map(({ textContent }) => textContent)).toEqual([
    'BR01-POS01Front <b>Supervisor15%',
    '—Cashier—',
  ])
  expect(page.body.textContent).toContain('Branch: Mall')
})

test.each<[string, Partial<CardEmployee>, { warns: boolean; shown: boolean; onPaper: string }]>([
  ['a login', { has_login: true, login_email: 'a@b.sa' }, { warns: false, shown: true, onPaper: 'Login: a@b.sa' }],
  ['one without an address', { has_login: true }, { warns: true, shown: false, onPaper: 'Login: —' }],
  [
    'one that was turned off',
    { has_login: false, login_email: 'a@b.sa' },
    { warns: true, shown: false, onPaper: 'Login: a@b.sa' },
  ],
])('%s', (_, login, expected) => {
  // No name and no code are given, so the heading falls back to the id.
  card({ id: 'E-1', ...login })
  expect(screen.getByRole('heading', { name: 'E-1' })).toBeTruthy()
  expect({
    warns: screen.queryByTestId('cashier-nologin') !== null,
    shown: screen.queryByText('a@b.sa') !== null,
  }).toEqual({ warns: expected.warns, shown: expected.shown })
  const page = printed()
  expect(page.body.textContent).toContain(expected.onPaper)
  expect(page.querySelector('tbody')?.textContent).toBe('No access granted')
})

test('its link is copied, and it leads to the till', async () => {
  const toasts: string[] = []
  onToast(({ message }) => toasts.push(message))
  // The first copy succeeds and the second is refused, which brings up both messages in turn.
  const writeText = vi.fn().mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error('denied'))
  vi.stubGlobal('navigator', { ...navigator, clipboard: { writeText } })
  const [go, close] = [vi.fn(), vi.fn()]
  card({ id: 'sami', name: 'Sami' }, go, close)
  click('cashier-copy')
  await waitFor(() => expect(toasts).toEqual(['Link copied']))
  expect(writeText).toHaveBeenCalledWith(window.location.origin)
  click('cashier-copy')
  await waitFor(() => expect(toasts.at(-1)).toBe('Copy failed, copy it manually'))

  // The button has to close the card as well as open the sales screen on its till tab.
  field('cashier-open-pos').click()
  expect(close).toHaveBeenCalled()
  expect(go).toHaveBeenCalledWith('sales', { tab: 'pos' })
})
