/*
 * Runs linking and pulsing against devices that reject calls made in the wrong order, so a missed
 * step shows up as false from openCashDrawer, and the bytes in written show what reached the
 * device. Each test puts its devices into a stubbed navigator and normally links before it pulses,
 * because the pulse goes by the link kind kept in localStorage. Storage is new for each test, but
 * the queue of pulses in cashDrawer.ts lives on across them, so a test has to wait for its pulses
 * to end.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { canLinkDrawer, isDrawerLinked, linkDrawer, openCashDrawer, unlinkDrawer } from './cashDrawer'

/**
 * Spelled out instead of taken from DRAWER_PULSE, so a changed byte in cashDrawer.ts makes these
 * tests fail.
 */
const PULSE = [27, 112, 0, 25, 250]

/** A port as the browser hands it out: it refuses whatever a real one does. */
class StandInPort {
  written: number[] = []
  baudRate?: number
  /**
   * Null while the port is closed, so it also tells whether the port is open.
   */
  writable: WritableStream<Uint8Array> | null = null
  constructor(
    private browser: { ports: StandInPort[] },
    private answer: () => Promise<void> = async () => {},
  ) {}
  async open({ baudRate }: { baudRate: number }) {
    // Two pulses that overlap would end here; openCashDrawer avoids it by starting one only after
    // the last has closed the port.
    if (this.writable) throw new DOMException('The port is already open.', 'InvalidStateError')
    this.baudRate = baudRate
    this.writable = new WritableStream({
      write: async chunk => {
        // Waits before the bytes are noted, so a write whose answer rejects leaves nothing in
        // written.
        await this.answer()
        this.written.push(...chunk)
      },
    })
  }
  async close() {
    // A stream is locked as long as a writer holds it, so the lock has to be released before the
    // port is closed.
    if (!this.writable || this.writable.locked) throw new DOMException('Not open, or in use', 'InvalidStateError')
    this.writable = null
  }
  async forget() {
    // Puts a new array in place of the old one, so a list that getPorts gave out earlier keeps its
    // entries while ports are forgotten.
    this.browser.ports = this.browser.ports.filter(port => port !== this)
  }
}

function standInSerial() {
  const browser = {
    ports: [] as StandInPort[],
    /** What the user picks in the browser's own dialog. */
    chosen: undefined as StandInPort | undefined,
  }
  const serial = {
    async requestPort() {
      if (!browser.chosen) throw new DOMException('No port selected by the user.', 'NotFoundError')
      // A port that is picked again keeps its place and isn't listed twice.
      if (!browser.ports.includes(browser.chosen)) browser.ports.push(browser.chosen)
      return browser.chosen
    },
    getPorts: async () => browser.ports,
  }
  return { browser, serial }
}

interface Setting {
  interfaceClass: number
  out?: number
}

/** A USB printer with these alternate settings of each interface, claimed and set up as WebUSB demands. */
class StandInPrinter {
  written: number[] = []
  opened = false
  claimed = new Set<number>()
  /**
   * Stays null until selectConfiguration, so the interfaces can't be searched before that call.
   */
  configuration: { interfaces: ReturnType<StandInPrinter['describe']> } | null = null
  constructor(
    private settings: Setting[][],
    private answer: 'ok' | 'stall' | 'silent' = 'ok',
  ) {}
  /**
   * Numbers interfaces and settings by their place in the lists, and starts each interface on its
   * setting 0. Every setting has an inward endpoint 9 listed first, so the outward one has to be
   * found by its direction, not by its place.
   */
  describe() {
    return this.settings.map((alternates, interfaceNumber) => {
      const described = alternates.map(({ interfaceClass, out }, alternateSetting) => ({
        alternateSetting,
        interfaceClass,
        endpoints: [
          { endpointNumber: 9, direction: 'in' },
          ...(out ? [{ endpointNumber: out, direction: 'out' }] : []),
        ],
      }))
      return { interfaceNumber, alternates: described, alternate: described[0] }
    })
  }
  async open() {
    this.opened = true
  }
  async close() {
    this.opened = false
    this.claimed.clear()
  }
  async forget() {}
  async selectConfiguration(value: number) {
    if (!this.opened || value !== 1) throw new DOMException('', 'InvalidStateError')
    this.configuration = { interfaces: this.describe() }
  }
  async claimInterface(number: number) {
    if (!this.opened || !this.configuration) throw new DOMException('', 'InvalidStateError')
    this.claimed.add(number)
  }
  async releaseInterface(number: number) {
    if (!this.claimed.delete(number)) throw new DOMException('', 'InvalidStateError')
  }
  async selectAlternateInterface(number: number, setting: number) {
    const changed = this.configuration?.interfaces[number]
    if (!changed || !this.claimed.has(number)) throw new DOMException('', 'InvalidStateError')
    changed.alternate = changed.alternates[setting]
  }
  async transferOut(endpoint: number, data: Uint8Array) {
    // An endpoint is reached only through a claimed interface and the setting that is active on
    // it. With endpoint 4 in setting 1, a transfer before selectAlternateInterface is refused, as
    // setting 0 offers only 9 and 1.
    const reachable = this.configuration?.interfaces.some(
      ({ interfaceNumber, alternate }) =>
        this.claimed.has(interfaceNumber) && alternate.endpoints.some(one => one.endpointNumber === endpoint),
    )
    if (!reachable) throw new DOMException('', 'NotFoundError')
    // Never settles, so only the time limit in pulseByUsb can end the wait.
    if (this.answer === 'silent') return new Promise<never>(() => {})
    if (this.answer === 'ok') this.written.push(...data)
    // A stall comes back as a status and throws nothing, so the caller has to look at the status
    // to notice it.
    return { status: this.answer, bytesWritten: data.length }
  }
}

let storage: Map<string, string>
beforeEach(() => {
  storage = new Map()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => storage.set(key, text),
    removeItem: (key: string) => storage.delete(key),
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('a drawer behind a serial port is linked once, and opens for every customer', async () => {
  const { browser, serial } = standInSerial()
  vi.stubGlobal('navigator', { serial, usb: {} })
  // Nothing is chosen yet, so requestPort throws, and linkDrawer turns that into false without
  // storing a link.
  expect(await linkDrawer()).toBe(false)
  expect(isDrawerLinked()).toBe(false)

  const port = new StandInPort(browser)
  browser.chosen = port
  expect(await linkDrawer()).toBe(true)
  // Two at once, as when a sale and a press of the button meet.
  expect(await Promise.all([openCashDrawer(), openCashDrawer()])).toEqual([true, true])
  // Both pulses arrive whole and one after the other, ten bytes in all; overlapping ones would
  // have met an open port.
  expect([port.written, port.baudRate]).toEqual([[...PULSE, ...PULSE], 9600])

  unlinkDrawer()
  expect([isDrawerLinked(), await openCashDrawer()]).toEqual([false, false])
  expect(port.written).toHaveLength(10)
})

test('the pulse goes to the printer that was chosen last', async () => {
  const { browser, serial } = standInSerial()
  vi.stubGlobal('navigator', { serial })
  const [wrong, right] = [new StandInPort(browser), new StandInPort(browser)]
  // Linking the second port makes the page forget the first. Otherwise getPorts would still list
  // wrong before right, and the pulse takes the first port.
  for (const port of [wrong, right]) {
    browser.chosen = port
    await linkDrawer()
  }
  expect(await openCashDrawer()).toBe(true)
  expect([wrong.written, right.written]).toEqual([[], PULSE])
})

test('after a failure the next customer can be served', async () => {
  const { browser, serial } = standInSerial()
  vi.stubGlobal('navigator', { serial })
  // The first write pops this failure; the second finds the list empty and succeeds. As a
  // function, the rejected promise comes into being only when the write awaits it.
  const answers = [async () => Promise.reject(new DOMException('The device has been lost.', 'NetworkError'))]
  const port = new StandInPort(browser, async () => answers.pop()?.())
  browser.chosen = port
  await linkDrawer()
  expect([await openCashDrawer(), await openCashDrawer()]).toEqual([false, true])

  // The link is still stored, but the browser no longer grants any port, so there is nothing to
  // open.
  browser.ports = []
  expect(await openCashDrawer()).toBe(false)
})

// The outer list holds the interfaces, the inner ones their alternate settings. In the printer on
// demand the printer class is setting 1 of interface 0, so the pulse needs a switch of setting
// before endpoint 4 can be reached.
test.each([
  ['a plain printer', [[{ interfaceClass: 7, out: 2 }]], PULSE],
  ['a printer with a scanner', [[{ interfaceClass: 255, out: 1 }], [{ interfaceClass: 7, out: 3 }]], PULSE],
  [
    'one that is a printer on demand',
    [
      [
        { interfaceClass: 255, out: 1 },
        { interfaceClass: 7, out: 4 },
      ],
    ],
    PULSE,
  ],
  ['no printer', [[{ interfaceClass: 3, out: 1 }]], []],
  ['a printer that takes nothing', [[{ interfaceClass: 7 }]], []],
] as [string, Setting[][], number[]][])('over USB: %s', async (_, settings, written) => {
  const printer = new StandInPrinter(settings)
  const requestDevice = vi.fn(async () => printer)
  vi.stubGlobal('navigator', { usb: { requestDevice, getDevices: async () => [printer] } })
  // Linking only needs a device to be chosen, so it succeeds even in the rows without a usable
  // printer; the pulse is what looks for the interface.
  expect(await linkDrawer()).toBe(true)
  expect(requestDevice).toHaveBeenCalledWith({ filters: [{ classCode: 7 }] })
  expect(await openCashDrawer()).toBe(written.length > 0)
  // The device has to be closed again also when the search for an endpoint ends early.
  expect([printer.written, printer.opened]).toEqual([written, false])
})

test.each(['stall', 'silent'] as const)('a printer that is %s has not been told to open the drawer', async answer => {
  // Has to come before the pulse, so that the time limit is set on the fake clock.
  vi.useFakeTimers()
  const printer = new StandInPrinter([[{ interfaceClass: 7, out: 2 }]], answer)
  vi.stubGlobal('navigator', { usb: { requestDevice: async () => printer, getDevices: async () => [printer] } })
  await linkDrawer()
  const opened = openCashDrawer()
  // Well beyond the 3000 ms limit. The async form also lets promises go on, which is needed
  // because the timer is set only after the device has been opened and claimed.
  await vi.advanceTimersByTimeAsync(10_000)
  expect([await opened, printer.opened]).toEqual([false, false])
})

test('a browser that reaches no printer links none', async () => {
  vi.stubGlobal('navigator', {})
  // A link stored earlier isn't enough: the kind is read as serial, but without the serial object
  // no pulse is sent.
  storage.set('navo_pos_drawer', 'serial')
  expect([canLinkDrawer(), await linkDrawer(), await openCashDrawer()]).toEqual([false, false, false])
})
