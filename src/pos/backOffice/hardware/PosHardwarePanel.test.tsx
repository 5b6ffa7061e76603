import { fireEvent, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, scan, show, type } from '../../../../tests/screen'
import { onToast } from '../../../foundation/kit/notices/toasts'
import { readHotkeys } from '../../devices/hotkeys'
import { readPosDeviceSettings } from '../../devices/posDevices'
import { PosHardwarePanel } from './PosHardwarePanel'

const toasts: string[] = []
onToast(({ message }) => toasts.push(message))

const port = { open: vi.fn(), close: vi.fn(), writable: null as object | null }
const serial = { requestPort: vi.fn(), getPorts: async () => [port] }
const writer = { write: async () => {}, releaseLock: () => {} }

beforeEach(() => {
  localStorage.clear()
  toasts.length = 0
  port.writable = { getWriter: () => writer }
  serial.requestPort.mockReset().mockResolvedValue(port)
  Object.defineProperty(navigator, 'serial', { value: serial, configurable: true })
})

const level = (kind: string) => field(`hw-card-${kind}`).dataset.level

test('only what comes as quickly as a scan shows that there is a scanner', async () => {
  show(<PosHardwarePanel />)
  click('hw-test-scanner')
  expect(document.activeElement).toBe(field('hw-scan-input'))
  for (const key of ['6', '2', '8', '1', 'Enter']) {
    fireEvent.keyDown(field('hw-scan-input'), { key })
    await new Promise(resolve => setTimeout(resolve, 60))
  }
  expect([screen.queryByTestId('hw-scanned'), level('scanner')]).toEqual([null, 'available'])

  scan('6281')
  expect([field('hw-scanned').textContent, level('scanner')]).toEqual(['6281', 'confirmed'])
  expect(screen.queryByTestId('hw-scan-input')).toBeNull()
  expect(toasts).toEqual(['A real scan was received from the scanner.'])
})

test('a drawer is linked, tried and unlinked, and its card never says more than is known', async () => {
  show(<PosHardwarePanel />)
  expect(field('hw-card-drawer').textContent).toContain('drawer not linked yet')
  serial.requestPort.mockRejectedValueOnce(new Error('Cancelled'))
  click('hw-link-drawer')
  await waitFor(() => expect(toasts).toEqual(['Drawer was not linked.']))
  click('hw-link-drawer')
  await waitFor(() => expect(level('drawer')).toBe('available'))

  port.writable = null
  click('hw-test-drawer')
  await waitFor(() => expect(level('drawer')).toBe('error'))
  port.writable = { getWriter: () => writer }
  await waitFor(() => expect(field('hw-test-drawer').disabled).toBe(false))
  click('hw-test-drawer')
  await waitFor(() => expect(level('drawer')).toBe('command_sent'))

  screen.getByText('Unlink').click()
  await waitFor(() => expect(level('drawer')).toBe('configured'))
  expect(readPosDeviceSettings().drawer?.result).toBeUndefined()
  expect(field('hw-link-drawer').disabled).toBe(false)
})

test('a browser that reaches no printer offers nothing for the drawer', () => {
  Reflect.deleteProperty(navigator, 'serial')
  show(<PosHardwarePanel />)
  expect([level('drawer'), screen.queryByTestId('hw-link-drawer')]).toEqual(['error', null])
})

test('a printer counts as set up while its model is known', () => {
  show(<PosHardwarePanel />)
  const [, , model] = screen.getAllByLabelText('Model')
  fireEvent.change(model, { target: { value: 'Z' } })
  expect(level('label')).toBe('configured')
  fireEvent.change(model, { target: { value: '' } })
  expect(level('label')).toBe('not_configured')
})

test('no two actions get one key, and the defaults come back at once', () => {
  show(<PosHardwarePanel />)
  type('key-pay', 'F2')
  expect([field('keys-error').textContent, field('keys-save').disabled]).toEqual([
    'Duplicate or invalid key at "Pay". Each action needs its own key.',
    true,
  ])
  type('key-focus', 'F12')
  click('keys-save')
  expect(readHotkeys()).toMatchObject({ pay: 'F2', focus: 'F12' })
  screen.getByText('Defaults').click()
  expect(localStorage.getItem('navo_pos_keys')).toBeNull()
})
