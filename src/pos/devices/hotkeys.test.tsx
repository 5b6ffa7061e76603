/*
 * Checks which sets of keys are accepted and kept, then presses keys on a page where the hook
 * listens. For a key press two things are told apart: press returns whether the browser's own
 * reaction was stopped, and the spies count whether the action ran. Storage is cleared before each
 * test because saved keys would carry over.
 */
import { createEvent, fireEvent, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { show } from '../../../tests/screen'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import {
  DEFAULT_POS_HOTKEYS,
  invalidHotkeyAction,
  mergeHotkeys,
  readHotkeys,
  saveHotkeys,
  usePosHotkeys,
} from './hotkeys'

beforeEach(() => localStorage.clear())

test.each([
  ['an unused key', { drawer: 'F12' }, undefined],
  ['two that change places', { pay: 'F2', focus: 'F4' }, undefined],
  ['a key that another action has', { pay: 'F2' }, 'pay'],
  ['a key that dialogs need', { drawer: 'Escape' }, 'drawer'],
  ['a key in small letters', { hold: 'f8' }, 'hold'],
])('%s', (_, chosen, wrong) => {
  // Joined without a check, so the faulty set itself reaches invalidHotkeyAction. With pay on F2,
  // focus comes earlier and has F2 already, so pay is named and mergeHotkeys drops the whole
  // choice.
  const keys = { ...DEFAULT_POS_HOTKEYS, ...chosen }
  expect(invalidHotkeyAction(keys)).toBe(wrong)
  expect(mergeHotkeys(chosen)).toEqual(wrong ? DEFAULT_POS_HOTKEYS : keys)
})

test('this browser keeps its keys until it gets the defaults back', () => {
  saveHotkeys({ ...DEFAULT_POS_HOTKEYS, pay: 'End' })
  expect(readHotkeys().pay).toBe('End')
  saveHotkeys(null)
  expect(readHotkeys()).toEqual(DEFAULT_POS_HOTKEYS)
  localStorage.setItem('navo_pos_keys', '{')
  expect(readHotkeys()).toEqual(DEFAULT_POS_HOTKEYS)
})

/** Whether the page kept a key from the browser. */
function press(key: string, about: KeyboardEventInit = {}): boolean {
  // Made apart from its firing, so that the event can be asked afterwards. It bubbles from the
  // body to the window, where the hook listens.
  const event = createEvent.keyDown(document.body, { key, ...about })
  fireEvent(document.body, event)
  return event.defaultPrevented
}

test('keys do what they stand for, once, and nothing behind a dialog', () => {
  const pay = vi.fn()
  const price = vi.fn()
  const focus = vi.fn()
  const keys = { ...DEFAULT_POS_HOTKEYS, focus: 'Home' }
  renderHook(() => usePosHotkeys(keys, { pay, price, focus }))

  // A key held down is still kept from the browser but pays only once; with Alt it is left alone.
  expect([press('F4'), press('F4', { repeat: true }), press('F4', { altKey: true })]).toEqual([true, true, false])
  expect(pay).toHaveBeenCalledTimes(1)
  // An input method that writes Arabic can hide the name of a key.
  expect([press('Process', { code: 'F5' }), press('Home')]).toEqual([true, true])
  expect([price.mock.calls.length, focus.mock.calls.length]).toEqual([1, 1])
  // F8 stands for hold, but no such action was given, so the browser gets the key.
  expect(press('F8')).toBe(false)

  show(<Modal open title="Payment" onClose={() => {}} />)
  // F5 would load the page anew; Home moves in a field.
  expect([press('F5'), press('Home')]).toEqual([true, false])
  expect([price.mock.calls.length, focus.mock.calls.length]).toEqual([1, 1])
})
