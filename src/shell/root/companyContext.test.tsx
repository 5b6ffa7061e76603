/*
 * Checks which companies a user may choose from and how that choice lives on in the tab. The first
 * test calls the selection rule directly; the others render the real provider with the real client
 * over a stubbed fetch. They change the shared tables in mid-test, fire a visibility event to have
 * them read again, and wait for the text that Status prints.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { supabase } from '../../foundation/backend/client'
import { CompanyContextProvider } from './CompanyContextProvider'
import { CompanySwitcher } from './CompanySwitcher'
import { eligibleCompanies, useCompanyContext } from './companyContext'

const company = (id: string, more = {}) => ({
  id,
  code: id.toUpperCase(),
  legal_name: null,
  trade_name: `Shop ${id}`,
  status: 'active',
  ...more,
})
const member = (company_id: string, more = {}) => ({
  company_id,
  user_id: 'u1',
  status: 'active',
  is_company_admin: false,
  ...more,
})

test('only active companies of the user are eligible, by code as plain text', () => {
  // Each unwanted company fails one condition only: 'closed' has an active member but isn't active
  // itself, 'left' has a member who is no longer active, and 'foreign' belongs to another user.
  const companies = [
    company('b', { code: 'A-9', trade_name: ' ', legal_name: 'Legal b' }),
    company('a', { code: 'A-10', trade_name: null, legal_name: null }),
    company('closed', { status: 'closed' }),
    company('left'),
    company('foreign'),
    company('nameless', { code: null, trade_name: null }),
  ]
  const memberships = [
    member('b', { is_company_admin: true }),
    ...['a', 'closed', 'nameless'].map(id => member(id)),
    member('left', { status: 'left' }),
    member('foreign', { user_id: 'u2' }),
  ]
  // A missing code counts as empty text and sorts first; 'A-10' precedes 'A-9' because '1' comes
  // before '9'. Names fall back from trade name to legal name, code and id, and a blank trade name
  // is passed over.
  expect(eligibleCompanies('u1', companies, memberships).map(({ id, name }) => [id, name])).toEqual([
    ['nameless', 'nameless'],
    ['a', 'A-10'],
    ['b', 'Legal b'],
  ])
})

/** What the backend holds; a table without rows fails. */
let tables: Record<string, object[] | null>

/**
 * The last part of the path names the table. Query filters are ignored, so all its rows come back
 * and the code under test has to sort out the unsuitable ones.
 */
const answer = async (address: string) => {
  const rows = tables[new URL(address).pathname.split('/').at(-1) ?? '']
  return Response.json(rows ?? { message: 'broken' }, { status: rows ? 200 : 400 })
}

function Status() {
  const { status, selectedCompany } = useCompanyContext()
  return <output>{[status, selectedCompany?.name].join(' ')}</output>
}

const show = (userId: string | null) => (
  <CompanyContextProvider session={userId ? { user: { id: userId } } : null} client={supabase}>
    <Status />
    <CompanySwitcher lang="en" />
  </CompanyContextProvider>
)

/**
 * Without a selected company the joined text ends in a space, hence the trim.
 */
const shows = (text: string) => waitFor(() => expect(screen.getByRole('status').textContent?.trim()).toBe(text))
const seenAgain = () => document.dispatchEvent(new Event('visibilitychange'))

beforeEach(() => {
  vi.stubGlobal('fetch', answer)
  sessionStorage.clear()
  tables = { companies: [company('a'), company('b')], company_members: [member('a'), member('b')] }
})

test('the choice among companies lasts in the tab until somebody signs out', async () => {
  const first = render(show('u1'))
  await shows('NEEDS_SELECTION')
  fireEvent.change(screen.getByTestId('company-switcher'), { target: { value: 'b' } })
  await shows('READY Shop b')
  first.unmount()

  const second = render(show('u1'))
  await shows('READY Shop b')
  // All memberships belong to u1, so the new user has no company, and the choice of u1 must leave
  // the storage too.
  second.rerender(show('u2'))
  await shows('NO_COMPANY')
  expect(sessionStorage).toHaveLength(0)

  // No rendered session ever belonged to u3, so the entry can only go if signing out clears by
  // prefix and not by current user.
  sessionStorage.setItem('navo_erp_company_ctx:u3', 'a')
  await supabase.auth.signOut({ scope: 'local' })
  expect(sessionStorage).toHaveLength(0)
})

test('a company that closed is no longer selected, and a single one needs no switcher', async () => {
  tables.companies?.push(company('c'))
  tables.company_members?.push(member('c'))
  sessionStorage.setItem('navo_erp_company_ctx:u1', 'c')
  render(show('u1'))
  await shows('READY Shop c')

  // Takes company c away but leaves its membership. Two companies remain, so a choice is due
  // again; the next pop leaves only a, which is selected without being chosen.
  tables.companies?.pop()
  seenAgain()
  await shows('NEEDS_SELECTION')
  expect(sessionStorage).toHaveLength(0)

  tables.companies?.pop()
  seenAgain()
  await shows('READY Shop a')
  expect(screen.queryByTestId('company-switcher')).toBeNull()
})

test('a failed read is told, and the next look at the page tries again', async () => {
  const { companies } = tables
  tables.companies = null
  render(show('u1'))
  await shows('ERROR')
  tables.companies = companies
  seenAgain()
  await shows('NEEDS_SELECTION')
})

// The underscore is outside the permitted characters, and 65 characters are one too many. Both end
// as INERT, not as an error.
test.each(['u_1', 'u'.repeat(65)])('an id like %s is nobody', async userId => {
  render(show(userId))
  await shows('INERT')
})
