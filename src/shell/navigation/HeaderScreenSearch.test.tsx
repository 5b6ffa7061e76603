import { fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { show } from '../../../tests/screen'
import { ALL_VIEWS, BASE_VIEWS } from '../../foundation/access/views'
import { HeaderScreenSearch } from './HeaderScreenSearch'

test.each<[string, string, string, object]>([
  ['salary', 'Salaries & wages', 'hr', { tab: 'payroll' }],
  ['opening', 'Opening balances', 'journal', { tab: 'journal', openId: 'opening' }],
  ['stock value', 'Stock valuation', 'journal', { tab: 'journal', openId: 'inventory' }],
  ['year end', 'Year-end closing', 'journal', { tab: 'journal', openId: 'year_end' }],
  ['VAT', 'VAT return', 'reports', { tab: 'vat' }],
  ['VAT', 'VAT payment', 'journal', { tab: 'journal', openId: 'vat' }],
])('whoever looks for "%s" finds it where it is: %s', (query, name, view, hint) => {
  const nav = { goTab: vi.fn(), goTo: vi.fn(), submitNew: vi.fn(), switchView: vi.fn() }
  show(<HeaderScreenSearch allowedViews={[...BASE_VIEWS, ...ALL_VIEWS]} nav={nav} />)
  fireEvent.change(screen.getByRole('combobox'), { target: { value: query } })
  const [first, second] = screen.getAllByRole('option')
  fireEvent.click(first.textContent?.startsWith(name) ? first : second)
  expect(nav.goTab).toHaveBeenCalledExactlyOnceWith(view, hint)
})
