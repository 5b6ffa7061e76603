import { cleanup, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { click, show } from '../../../tests/screen'
import { MetalVatNotice } from './MetalVatNotice'

test('whoever has read that jewelry holds VAT now isn’t told again', () => {
  const tell = (since: string) => {
    cleanup()
    show(<MetalVatNotice since={since} />)
    return screen.queryByTestId('ecom-metal-vat')?.textContent ?? null
  }
  expect(tell('2027-01-02')).toContain('1,150.00')
  click('ecom-metal-vat-read')
  expect(tell('2027-01-02')).toBeNull()
  expect(tell('2027-03-04')).not.toBeNull()
})
