import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, show } from '../../../tests/screen'
import { ContractingOverview } from './ContractingOverview'

test('a claim on a cancelled project is listed, and doesn’t lead to the contract of another one', () => {
  const claim = {
    id: '1',
    project_id: 'p',
    project: null,
    no: 1,
    cert_date: '2026-05-01',
    status: 'approved' as const,
    net: 10,
  }
  const certificates = [claim, { ...claim, id: '2', project_id: 'q', project: 'Q1' }]
  show(<ContractingOverview empty={false} projects={[]} certificates={certificates} onTab={vi.fn()} />)
  click('dash-kpi-receivable')
  expect(screen.getAllByRole('row')).toHaveLength(1 + certificates.length)
  expect(screen.getAllByTestId('kpi-detail-open')).toHaveLength(1)
})
