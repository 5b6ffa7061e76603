import { expect, test } from 'vitest'
import type { CheckFinding } from './jsonColumns'
import { verdictOf } from './verdict'

const finding = (severity: CheckFinding['severity'], n = 1) => ({ check_key: severity, severity, n, amount: 0 })

test.each([
  [[finding('error'), finding('error'), finding('warn')], 'risk', '2 failing checks need fixing'],
  [[finding('error', 0), finding('warn', 7), finding('info')], 'warn', 'No errors, 1 to review'],
  [[finding('error', 0), finding('info')], 'good', 'All checks passed'],
])('the gravest findings decide (%#)', (findings, tone, text) => {
  expect(verdictOf(findings, 'en')).toEqual({ tone, text })
})
