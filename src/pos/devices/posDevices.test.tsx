/*
 * Checks how a device's stored entry and the browser's abilities become a status, and how entries
 * are saved, merged and passed on to open screens. Most rows need no storage, as devicesStatus
 * works from its arguments alone. The later tests go through localStorage under navo_pos_hw and,
 * for the hook, through the store that each save updates.
 */
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  changeDevice,
  devicesStatus,
  noteDeviceResult,
  readPosDeviceSettings,
  savePosDeviceSettings,
  useDevicesStatus,
} from './posDevices'

const linked = { serial: true, usb: false, drawerLinked: true }
const unlinked = { ...linked, drawerLinked: false }
/**
 * Still claims a linked drawer, which shows that missing access is looked at before the link.
 */
const unable = { serial: false, usb: false, drawerLinked: true }

beforeEach(() => localStorage.clear())

test.each([
  ['a scanner needs no set-up', 'scanner', {}, unlinked, 'available', undefined],
  ['a scanner that answered', 'scanner', { result: 'confirmed' }, unlinked, 'confirmed', undefined],
  ['a printer that nobody named', 'receipt', {}, unlinked, 'not_configured', undefined],
  ['a printer whose paper is known', 'receipt', { paper: '80mm' }, unlinked, 'configured', undefined],
  ['a printer whose model was emptied', 'label', { model: '' }, unlinked, 'not_configured', undefined],
  [
    'labels that were printed',
    'label',
    { template: 'std', result: 'command_sent' },
    unlinked,
    'command_sent',
    undefined,
  ],
  ['a drawer never confirms', 'drawer', { result: 'confirmed' }, linked, 'available', undefined],
  ['a drawer whose pulse failed', 'drawer', { result: 'error' }, linked, 'error', undefined],
  [
    'an old failure of a drawer that is linked no more',
    'drawer',
    { result: 'error' },
    unlinked,
    'configured',
    'not_linked',
  ],
  ['a browser without access', 'drawer', { result: 'command_sent' }, unable, 'error', 'unsupported_browser'],
  ['there is no bridge', 'bridge', { result: 'confirmed' }, linked, 'not_configured', 'no_bridge'],
] as [string, ...Parameters<typeof devicesStatus>, string, string | undefined][])(
  '%s',
  (_, kind, entry, support, level, note) => {
    // A row gives kind, entry and support, then the expected level and note; an undefined note
    // means that the status has none.
    const status = devicesStatus(kind, entry, support)
    expect([status.level, status.note]).toEqual([level, note])
  },
)

test('what one screen keeps of a device survives what another writes', () => {
  // The scale is no kind that the module knows, yet it has to survive, because a save spreads the
  // stored object and replaces only the entries it was given.
  localStorage.setItem('navo_pos_hw', '{"drawer":{"model":"TM-T20","testedAt":"2026-01-01"},"scale":{"port":3}}')
  noteDeviceResult('scanner', 'confirmed')
  changeDevice('drawer', { result: 'error' })
  // An undefined result overwrites the error, and JSON leaves undefined fields out, so the drawer
  // ends as it began. Its testedAt stays too, since only noteDeviceResult sets a new time.
  changeDevice('drawer', { result: undefined })
  expect(JSON.parse(localStorage.getItem('navo_pos_hw') ?? '')).toEqual({
    drawer: { model: 'TM-T20', testedAt: '2026-01-01' },
    scale: { port: 3 },
    scanner: { result: 'confirmed', testedAt: expect.stringMatching(/^\d{4}-.*\.\d{3}Z$/) },
  })
})

// All but the last are valid JSON. null and [1] are objects to typeof, so each needs a check of
// its own.
test.each(['5', '"text"', 'null', '[1]', '{'])('settings that are none: %s', text => {
  localStorage.setItem('navo_pos_hw', text)
  expect(readPosDeviceSettings()).toEqual({})
})

test('an open screen follows its devices, also where the browser keeps nothing', () => {
  const { result } = renderHook(useDevicesStatus)
  expect(result.current.receipt.level).toBe('not_configured')
  // Every write fails from here on, so the new level can reach the screen only through the store,
  // not by reading storage again.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  act(() => void savePosDeviceSettings({ receipt: { result: 'command_sent' } }))
  // Restored before the expectation, which would leave the failing setItem in place if it threw
  // first.
  full.mockRestore()
  expect(result.current.receipt.level).toBe('command_sent')
})
