import { act, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { AppRoot } from './AppRoot'

vi.mock('./WorkspaceRoot', () => ({ WorkspaceRoot: () => <main>the workspace</main> }))

test('an owner stays at work while the first employee is refused, and then entered', async () => {
  const session = {
    access_token: 'a',
    refresh_token: 'r',
    expires_at: Date.now(),
    user: { id: 'u1', user_metadata: {} },
  }
  localStorage.setItem('sb-backend-auth-token', JSON.stringify(session))
  let saving = () => Response.json({ message: 'refused' }, { status: 400 })
  vi.stubGlobal('fetch', async (address: string, { method }: RequestInit) =>
    method === 'POST' && address.includes('employees') ? saving() : Response.json([]),
  )
  render(<AppRoot />)
  await screen.findByText('the workspace')

  const enterEmployee = () =>
    act(async () => {
      await sharedTables.employees.actions.insertRow({ name: 'Sara' })
      await vi.dynamicImportSettled()
    })
  await enterEmployee()
  expect(screen.getByText('the workspace')).toBeTruthy()
  saving = () => Response.json({ id: 'e1', name: 'Sara' })
  await enterEmployee()
  expect(sharedTables.employees.state.get().rows).toHaveLength(1)
  expect(screen.getByText('the workspace')).toBeTruthy()
})
