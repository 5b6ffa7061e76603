/*
 * Plays the phone's position plugin around BackgroundLeave and checks when the employee is asked,
 * when he is followed, and which moment counts as his leave. The false addWatcher keeps the
 * callback it gets in `move`, through which a test then sends positions. Consent and refusal live
 * in localStorage, so that is emptied after each test, along with the wrapper, the mocks and the
 * clock.
 */
import { act, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BackgroundLeave } from './BackgroundLeave'
import type { Plugins } from './bridge'
import { playWrapper } from './falseWrapper'

const MINUTE = 60_000
const site = { name: 'Depot', lat: 24.7, lng: 46.7, radius_m: 100 }

/**
 * Set once the component starts to watch. That happens within render, so a test can call it right
 * afterwards without waiting.
 */
let move: (latitude: number, accuracy?: number) => void
const removeWatcher = vi.fn(async () => {})
const addWatcher = vi.fn(async (_: object, moved: Parameters<Plugins['BackgroundGeolocation']['addWatcher']>[1]) => {
  move = (latitude, accuracy = 10) => moved({ latitude, longitude: 46.7, accuracy })
  return 'w1'
})

beforeEach(() => {
  // Fills in showModal only where the test's DOM lacks it; the disclosure calls it on mounting.
  HTMLDialogElement.prototype.showModal ??= () => {}
  playWrapper({ BackgroundGeolocation: { addWatcher, removeWatcher } })
})
afterEach(() => {
  delete window.Capacitor
  localStorage.clear()
  vi.clearAllMocks()
  vi.useRealTimers()
})

test('nobody is followed before he agrees, and whoever declines is asked again on another day', async () => {
  const props = { active: true, onLeft: () => {} }
  const today = render(<BackgroundLeave {...props} sites={[site]} />)
  await userEvent.click(screen.getByTestId('bgloc-decline'))
  today.rerender(<BackgroundLeave {...props} sites={[{ ...site }]} />)
  expect(screen.queryByTestId('bgloc-disclosure')).toBeNull()
  expect(addWatcher).not.toHaveBeenCalled()
  today.unmount()

  // Only Date is faked, so the real timers that userEvent may wait on keep running. A day later
  // the stored refusal no longer matches today.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 24 * 60 * MINUTE })
  const { rerender } = render(<BackgroundLeave {...props} sites={[site]} />)
  await userEvent.click(screen.getByTestId('bgloc-accept'))
  expect(screen.queryByTestId('bgloc-disclosure')).toBeNull()
  expect(addWatcher).toHaveBeenCalledOnce()
  // A new array of sites must not start a second watcher.
  rerender(<BackgroundLeave {...props} sites={[site]} />)
  expect(addWatcher).toHaveBeenCalledOnce()

  rerender(<BackgroundLeave {...props} active={false} sites={[site]} />)
  // The watcher is removed in a promise callback, which has to run before the check.
  await act(async () => {})
  expect(removeWatcher).toHaveBeenCalledWith({ id: 'w1' })
})

// Consent is read on mounting. The first copy stays on the page unwatched, and only the second,
// mounted after consent is stored, adds a watcher.
test('behind the lock nobody is asked, and whoever has agreed is followed', () => {
  const behindLock = <BackgroundLeave active locked sites={[site]} onLeft={() => {}} />
  render(behindLock)
  expect(screen.queryByTestId('bgloc-disclosure')).toBeNull()
  expect(addWatcher).not.toHaveBeenCalled()
  localStorage.setItem('navo-bgloc-ok', '1')
  render(behindLock)
  expect(addWatcher).toHaveBeenCalledOnce()
})

test.each([
  ['a browser', () => delete window.Capacitor, true, [site]],
  ['somebody who is not at work', () => {}, false, [site]],
  ['a day of remote work', () => {}, true, []],
])('%s is neither asked nor followed', (_, prepare, active, sites) => {
  prepare()
  // With consent he would be followed, and without it he would be asked, so each case is rendered
  // both ways.
  localStorage.setItem('navo-bgloc-ok', '1')
  render(<BackgroundLeave active={active} sites={sites} onLeft={() => {}} />)
  expect(addWatcher).not.toHaveBeenCalled()
  localStorage.clear()
  render(<BackgroundLeave active={active} sites={sites} onLeft={() => {}} />)
  expect(screen.queryByTestId('bgloc-disclosure')).toBeNull()
})

const IN = 24.7
const OUT = 24.71
// Minutes and latitudes; OUT is about 1.1 km north of the site, whose radius is 100 m. Four
// minutes outside (5 to 9) are too few and five (0 to 5) are enough, so the first path is told at
// minute 7 with 2 as the time of leaving.
test.each<[string, [minute: number, latitude: number, accuracy?: number][], number[]]>([
  [
    'left when he was first seen outside, and only once',
    [
      [0, IN],
      [2, OUT],
      [6, OUT],
      [7, OUT],
      [20, OUT],
    ],
    [2],
  ],
  [
    'starts the time anew when he comes back in between',
    [
      [0, OUT],
      [4, IN],
      [5, OUT],
      [9, OUT],
    ],
    [],
  ],
  [
    'is not brought back by a vague position',
    [
      [0, OUT],
      [3, IN, 400],
      [5, OUT],
    ],
    [0],
  ],
])('somebody with the screen off %s', (_, path, left) => {
  // The clock starts at zero, so leftAt divided by MINUTE is the minute in the path.
  vi.useFakeTimers({ toFake: ['Date'], now: 0 })
  localStorage.setItem('navo-bgloc-ok', '1')
  const onLeft = vi.fn()
  render(<BackgroundLeave active sites={[site]} onLeft={onLeft} />)
  for (const [minute, latitude, accuracy] of path) {
    vi.setSystemTime(minute * MINUTE)
    move(latitude, accuracy)
  }
  expect(onLeft.mock.calls.map(([, leftAt]) => leftAt / MINUTE)).toEqual(left)
})
