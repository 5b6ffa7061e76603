/*
 * Checks what the strip shows for known, missing, loading and failed figures, and where a click on
 * a figure leads.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show } from '../../../tests/screen'
import { ExecutiveStrip } from './ExecutiveStrip'
import { EXECUTIVE_KPIS, type ExecutiveKpi } from './executiveKpis'

/**
 * Gives each figure the same value, so a test changes just the one it is about.
 */
const known = Object.fromEntries(Object.keys(EXECUTIVE_KPIS).map(key => [key, 1234.5])) as Record<ExecutiveKpi, number>

function draw(state: Pick<Parameters<typeof ExecutiveStrip>[0], 'figures' | 'failed'>) {
  const onRetry = vi.fn()
  const onGo = vi.fn()
  show(<ExecutiveStrip {...state} onRetry={onRetry} allowedViews={['invoices']} onGo={onGo} />)
  // Strips the invisible Unicode direction isolates, which would make the plain text comparison
  // fail.
  const figure = (key: ExecutiveKpi) =>
    field(`kpi-${key}`)
      .querySelector('bdi')
      ?.textContent?.replace(/[\u2066-\u2069]/g, '')
  return { figure, onRetry, onGo }
}

test('a figure that could not be worked out is named, and the others show', () => {
  const { figure, onRetry, onGo } = draw({ figures: { ...known, receivables: null } })
  expect(screen.getByTestId('kpi-missing').textContent).toContain('Receivables due')
  expect([figure('receivables'), figure('monthSales')]).toEqual(['—', '1,234.50 SAR'])
  click('kpi-retry')
  expect(onRetry).toHaveBeenCalledOnce()

  click('kpi-monthSales')
  expect(onGo).toHaveBeenCalledWith('invoices', { tab: 'invoices', openId: 'month' })
  // The views behind these two are not in allowedViews, which holds 'invoices' alone.
  expect([field('kpi-headcount').disabled, field('kpi-activeProjects').disabled]).toEqual([true, true])
})

// Null figures mean loading until the attempt has failed. Figures known from before stay on show
// after a failure, without a notice.
test.each([
  ['on their way', { figures: null }, '…', false],
  ['without an answer', { figures: null, failed: true }, '—', true],
  ['known from before', { figures: known, failed: true }, '1,234.50 SAR', false],
])('figures %s', (_, state, shown, told) => {
  const { figure } = draw(state)
  expect(figure('monthSales')).toBe(shown)
  expect(screen.queryByTestId('kpi-missing') !== null).toBe(told)
})
