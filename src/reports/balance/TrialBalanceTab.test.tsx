import { fireEvent, screen } from '@testing-library/react'
import { createRef, useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, show } from '../../../tests/screen'
import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'
import type { ReportSpec } from '../../foundation/paper/reportSpec'
import { type Workspace, WorkspaceContext } from '../../foundation/workspace'
import type { ReportChoices } from '../reportTab'
import { TrialBalanceTab } from './TrialBalanceTab'

/** What the database answers by the procedure's name. */
let answers: Record<string, unknown> = {}
beforeEach(() => {
  tenantContext.set({ id: 'company', scoped: true })
  answers = {
    journal_balances: [
      { account: '1000', debit: 100, credit: 0 },
      { account: '6789', debit: 0, credit: 100 },
    ],
    derived_balance: {
      ...{ netSalesRevenue: 100, purchasesSubtotal: 0, expensesTotal: 0, payrollTotal: 0, outputVat: 15, inputVat: 0 },
      ...{ cashBalance: 115, bankBalance: 0, accountsReceivable: 0, inventoryValue: 0, staffAdvances: 0 },
    },
  }
  vi.spyOn(supabase, 'rpc').mockImplementation((async (name: string) => ({
    data: answers[name] ?? [],
    error: null,
  })) as never)
})
afterEach(() => {
  vi.restoreAllMocks()
  tenantContext.set({ id: null, scoped: null })
})

const output = createRef<() => ReportSpec>()
const period = { from: '2026-01-01', to: '2026-03-31' }
function Centre() {
  const [choices, setChoices] = useState<ReportChoices>({
    ...{ includeOther: true, stockSearch: '', tbSource: 'journal' },
  })
  const choose = (choice: Partial<ReportChoices>) => setChoices({ ...choices, ...choice })
  return <TrialBalanceTab {...{ period, choices, choose, output }} />
}
const goTab = vi.fn()
const open = (company: string, views: string[] = []) => {
  tenantContext.set({ id: company })
  return show(
    <WorkspaceContext value={{ access: { views }, navigation: { goTab } } as unknown as Workspace}>
      <Centre />
    </WorkspaceContext>,
  )
}

test('the journal goes first where there is one, and prints what is shown', async () => {
  answers.has_journal = true
  open('with a journal')
  expect((await screen.findByTestId('rep-tb-table-row-1000')).textContent).toContain('Cash (cashbox)')
  expect(screen.getByTestId('rep-tb-table-row-6789').textContent).toContain('6789')
  expect(output.current?.()).toMatchObject({
    subtitle: expect.stringContaining('2026-03-31'),
    sections: [{ index: true }],
  })
  click('rep-tb-src-derived')
  expect((await screen.findByTestId('rep-tb-table-row-1010')).textContent).toContain('115.00')
  expect(output.current?.().subtitle).toBe('Account balances, debit / credit')
})

test('an account leads to its entries whoever may open the journal', async () => {
  answers.has_journal = true
  const { unmount } = open('with a journal', ['reports', 'journal'])
  fireEvent.click(await screen.findByRole('button', { name: 'Cash (cashbox)' }))
  expect(goTab).toHaveBeenCalledWith('journal', { tab: 'journal', openId: '1000' })
  unmount()
  open('with a journal', ['reports'])
  await screen.findByTestId('rep-tb-table-row-1000')
  expect(screen.queryByRole('button', { name: 'Cash (cashbox)' })).toBeNull()
})

test('without a journal there is nothing to choose', async () => {
  answers.has_journal = false
  open('without one')
  await screen.findByTestId('rep-tb-table-row-3010')
  expect(screen.queryByTestId('rep-tb-source')).toBeNull()
})
