import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { show } from '../../../../tests/screen'
import { PeriodFields } from './PeriodFields'

test.each([
  ['2026-03-02', '2026-03-01', true],
  ['2026-03-01', '2026-03-01', false],
  ['', '2026-03-01', false],
  ['2026-03-01', '', false],
])('a period from “%s” to “%s” is told to be none: %s', (from, to, isTold) => {
  show(<PeriodFields id="p" period={{ from, to }} onChange={() => {}} />)
  expect(Boolean(screen.queryByRole('alert'))).toBe(isTold)
})
