/// <reference types="w3c-web-serial" />
/// <reference types="w3c-web-usb" />
import { recall, remember } from '../../foundation/remember'

/** The printer's command to open the drawer on its connector pin 2: 50 ms on, 500 ms off. */
export const DRAWER_PULSE = Uint8Array.of(27, 112, 0, 25, 250)

const LINK_KEY = 'navo_pos_drawer'
/** Of USB devices. */
const PRINTER_CLASS = 7
/** A printer that is switched off or out of paper can leave a command waiting for ever. */
const PATIENCE_MS = 3000

type LinkKind = 'serial' | 'usb'

/** How this page can reach a printer. Browsers without such access lack the objects. */
const access = (): { serial?: Serial; usb?: USB } => globalThis.navigator ?? {}

export const canUseSerial = (): boolean => Boolean(access().serial)
export const canUseUsb = (): boolean => Boolean(access().usb)
export const canLinkDrawer = (): boolean => canUseSerial() || canUseUsb()

/** By which access the drawer of this browser was linked. */
export function drawerLinkKind(): LinkKind | null {
  const kind = recall(LINK_KEY)
  return kind === 'serial' || kind === 'usb' ? kind : null
}
export const isDrawerLinked = (): boolean => drawerLinkKind() !== null
export const unlinkDrawer = (): void => remember(LINK_KEY, null)

/** The pulse goes to the first printer that the page may use, so the one just chosen has to be the only one. */
async function keepOnly<Device extends SerialPort | USBDevice>(chosen: Device, granted: Promise<Device[]>) {
  const others = (await granted).filter(device => device !== chosen)
  await Promise.allSettled(others.map(device => device.forget()))
}

/** Lets the user choose the printer that the drawer hangs on; called by a press, as browsers demand. */
export async function linkDrawer(): Promise<boolean> {
  const { serial, usb } = access()
  try {
    if (serial) {
      await keepOnly(await serial.requestPort(), serial.getPorts())
      remember(LINK_KEY, 'serial')
    } else if (usb) {
      const chosen = await usb.requestDevice({ filters: [{ classCode: PRINTER_CLASS }] })
      await keepOnly(chosen, usb.getDevices())
      remember(LINK_KEY, 'usb')
    } else return false
  } catch {
    return false
  }
  return isDrawerLinked()
}

function inTime<Result>(work: Promise<Result>): Promise<Result> {
  const late = new Promise<never>((_, reject) => setTimeout(reject, PATIENCE_MS, new Error('The printer is silent')))
  return Promise.race([work, late])
}

async function pulseBySerial(serial: Serial): Promise<boolean> {
  const [port] = await serial.getPorts()
  if (!port) return false
  await port.open({ baudRate: 9600 })
  // A port that stays open can't be opened for the next customer.
  try {
    const writer = port.writable?.getWriter()
    if (!writer) return false
    try {
      await inTime(writer.write(DRAWER_PULSE))
    } finally {
      writer.releaseLock()
    }
    return true
  } finally {
    await port.close()
  }
}

const isPrinter = (alternate: USBAlternateInterface) => alternate.interfaceClass === PRINTER_CLASS

async function pulseByUsb(usb: USB): Promise<boolean> {
  const [device] = await usb.getDevices()
  if (!device) return false
  await device.open()
  try {
    if (!device.configuration) await device.selectConfiguration(1)
    const printer = device.configuration?.interfaces.find(({ alternates }) => alternates.some(isPrinter))
    const setting = printer?.alternates.find(isPrinter)
    const out = setting?.endpoints.find(({ direction }) => direction === 'out')
    if (!printer || !setting || !out) return false
    await device.claimInterface(printer.interfaceNumber)
    if (setting.alternateSetting !== printer.alternate.alternateSetting) {
      await device.selectAlternateInterface(printer.interfaceNumber, setting.alternateSetting)
    }
    const { status } = await inTime(device.transferOut(out.endpointNumber, DRAWER_PULSE))
    await device.releaseInterface(printer.interfaceNumber)
    return status === 'ok'
  } finally {
    await device.close()
  }
}

async function sendPulse(): Promise<boolean> {
  const kind = drawerLinkKind()
  const { serial, usb } = access()
  try {
    if (kind === 'serial' && serial) return await pulseBySerial(serial)
    if (kind === 'usb' && usb) return await pulseByUsb(usb)
  } catch {}
  return false
}

let lastPulse: Promise<unknown> = Promise.resolve()

/** Sends the drawer its pulse. True when it was sent: whether the drawer opened, no printer tells. */
export function openCashDrawer(): Promise<boolean> {
  // A printer is opened by one command at a time.
  const pulse = lastPulse.then(sendPulse)
  lastPulse = pulse
  return pulse
}
