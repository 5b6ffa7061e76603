import { expect, test } from 'vitest'
import { show } from '../../tests/screen'
import { PhonesNotRead } from './PhonesNotRead'

test.each([
  ['PGRST202', 'mob-missing', '20261021000000_employee_devices.sql'],
  ['42501', 'mob-denied', 'permission'],
  ['XX000', 'mob-retry', ''],
])('an answer of %s shows %s', (code, testId, text) => {
  const { getByTestId } = show(<PhonesNotRead id="mob" error={{ code }} onRetry={() => {}} />)
  expect(getByTestId(testId).textContent).toContain(text)
})
