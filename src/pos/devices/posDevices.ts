import { useEffect, useState } from 'react'
import { readLocalJson, writeLocalJson } from '../../foundation/remember'
import { createStore } from '../../foundation/store'
import type { DEVICE_STATUS_LEVELS } from '../backOffice/vocabularies'
import { canUseSerial, canUseUsb, isDrawerLinked } from './cashDrawer'

const SETTINGS_KEY = 'navo_pos_hw'

export const POS_DEVICE_KINDS = ['scanner', 'receipt', 'drawer', 'label', 'bridge'] as const
export type PosDeviceKind = (typeof POS_DEVICE_KINDS)[number]

/** Short names, for the cashier's screen. */
export const POS_DEVICE_NAMES = {
  scanner: { ar: 'الماسح', en: 'Scanner' },
  receipt: { ar: 'الطابعة', en: 'Printer' },
  drawer: { ar: 'الدرج', en: 'Drawer' },
}

/** How each is connected, in both languages. */
const POS_DEVICE_LINKS: Record<PosDeviceKind, string> = {
  scanner: 'USB / HID (keyboard)',
  receipt: 'Browser print (system printer)',
  drawer: 'Web Serial / WebUSB via the receipt printer',
  label: 'Browser print (label printer)',
  bridge: '—',
}

export const RECEIPT_PAPER_WIDTHS = ['58mm', '80mm'] as const

interface PosDeviceEntry {
  model?: string
  paper?: (typeof RECEIPT_PAPER_WIDTHS)[number] | ''
  /** Of the labels that were printed last. */
  template?: string
  /** How the last test or command ended. Only a scanner can confirm anything. */
  result?: 'confirmed' | 'command_sent' | 'error'
  /** ISO time of that. */
  testedAt?: string
}

/** What this browser knows of its devices. Another browser has others. */
export type PosDeviceSettings = Partial<Record<PosDeviceKind, PosDeviceEntry>>

/** What was saved last, for the screens that are open. */
const saved = createStore<{ settings: PosDeviceSettings }>({ settings: {} })

export function readPosDeviceSettings(): PosDeviceSettings {
  const settings = readLocalJson<PosDeviceSettings | null>(SETTINGS_KEY, null)
  return settings && typeof settings === 'object' && !Array.isArray(settings) ? settings : {}
}

/** Puts whole entries in the place of the stored ones. */
export function savePosDeviceSettings(patch: PosDeviceSettings): PosDeviceSettings {
  const settings = { ...readPosDeviceSettings(), ...patch }
  writeLocalJson(SETTINGS_KEY, settings)
  saved.set({ settings })
  return settings
}

/** Changes what is known of one device. */
export const changeDevice = (kind: PosDeviceKind, changes: PosDeviceEntry): PosDeviceSettings =>
  savePosDeviceSettings({ [kind]: { ...readPosDeviceSettings()[kind], ...changes } })

/** Notes how a test or a command ended just now; without a result, that none counts any more. */
export const noteDeviceResult = (kind: PosDeviceKind, result?: PosDeviceEntry['result']): PosDeviceSettings =>
  changeDevice(kind, { result, testedAt: new Date().toISOString() })

interface DeviceSupport {
  serial: boolean
  usb: boolean
  drawerLinked: boolean
}

/** What the browser offers by now. */
export const deviceSupport = (): DeviceSupport => ({
  serial: canUseSerial(),
  usb: canUseUsb(),
  drawerLinked: isDrawerLinked(),
})

interface PosDeviceStatus {
  level: keyof typeof DEVICE_STATUS_LEVELS
  note?: 'no_bridge' | 'unsupported_browser' | 'not_linked'
  method: string
  last?: string
}

/** How a device stands. It never claims more than the device itself has told. */
export function devicesStatus(
  kind: PosDeviceKind,
  entry: PosDeviceEntry | undefined,
  support: DeviceSupport,
): PosDeviceStatus {
  const { result, testedAt: last, model, paper, template } = entry ?? {}
  const about = { method: POS_DEVICE_LINKS[kind], last }
  if (kind === 'bridge') return { ...about, level: 'not_configured', note: 'no_bridge' }
  if (kind === 'drawer') {
    if (!support.serial && !support.usb) return { ...about, level: 'error', note: 'unsupported_browser' }
    if (!support.drawerLinked) return { ...about, level: 'configured', note: 'not_linked' }
    return { ...about, level: result === 'error' || result === 'command_sent' ? result : 'available' }
  }
  if (result === 'error' || result === 'confirmed' || result === 'command_sent') return { ...about, level: result }
  if (model || paper || template) return { ...about, level: 'configured' }
  return { ...about, level: kind === 'scanner' ? 'available' : 'not_configured' }
}

/** The settings, also after the next scan, print or pulse. */
export function usePosDeviceSettings(): PosDeviceSettings {
  const [settings, setSettings] = useState(readPosDeviceSettings)
  useEffect(() => saved.subscribe(() => setSettings(saved.get().settings)), [])
  return settings
}

/** How all devices stand. */
export function useDevicesStatus(): Record<PosDeviceKind, PosDeviceStatus> {
  const settings = usePosDeviceSettings()
  const support = deviceSupport()
  const statusOf = (kind: PosDeviceKind) => devicesStatus(kind, settings[kind], support)
  return {
    scanner: statusOf('scanner'),
    receipt: statusOf('receipt'),
    drawer: statusOf('drawer'),
    label: statusOf('label'),
    bridge: statusOf('bridge'),
  }
}
