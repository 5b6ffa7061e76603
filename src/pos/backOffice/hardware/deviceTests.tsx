/*
 * Offers buttons to try out a barcode scanner, a receipt or label printer and a cash drawer.
 * Outcomes go to the shared device status through noteDeviceResult, while local state holds
 * passing things such as the last scan. A scan counts as confirmed because its data arrived here;
 * printing and opening the drawer get no further than command_sent. The drawer's note in that
 * status decides which of its buttons appear.
 */
import { type KeyboardEvent, useRef, useState } from 'react'
import { createScanDetector } from '../../../foundation/barcodes/scanDetector'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { inputCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { printHtmlInFrame } from '../../../foundation/paper/printFrame'
import { useLanguage } from '../../../foundation/text/language'
import { linkDrawer, openCashDrawer, unlinkDrawer } from '../../devices/cashDrawer'
import { changeDevice, noteDeviceResult, useDevicesStatus } from '../../devices/posDevices'
import { scannerKey } from '../../devices/scannerKey'
import { deviceTestPageHtml } from '../vocabularies'
import { hardwareText } from './texts'

/**
 * As a callback ref, this gets the field when it appears and null when it goes, hence the optional
 * call. It stands outside the component to stay the same function: a new one per render would make
 * React call it again and pull the focus back.
 */
const focus = (field: HTMLElement | null) => field?.focus()

/** Waits for a scan. Nobody types as quickly, so only a scanner passes. */
export function ScannerTest() {
  const { lang } = useLanguage()
  // A code is gathered over many key presses, so one detector must outlive the renders.
  const [detector] = useState(() => createScanDetector({ dedupeMs: 0 }))
  const [isOpen, setOpen] = useState(false)
  const [scanned, setScanned] = useState('')
  const button = useRef<HTMLButtonElement>(null)

  function start() {
    setScanned('')
    // Keys left from a scan that broke off would otherwise run into the new code.
    detector.reset()
    setOpen(true)
  }

  function press(event: KeyboardEvent) {
    if (event.key === 'Tab') return
    // Nothing that is scanned is to press a button or scroll the page.
    event.preventDefault()
    // Gives nothing until a code is complete, so most presses end at the next line.
    const code = detector.feed(scannerKey(event.nativeEvent), event.timeStamp)
    if (!code) return
    setScanned(code)
    // This takes the focus from the input, whose onBlur then closes it; the scanned code stays on
    // show.
    button.current?.focus()
    noteDeviceResult('scanner', 'confirmed')
    showToast(hardwareText(lang, 'scanned'), 'success')
  }

  return (
    <>
      <button ref={button} type="button" data-testid="hw-test-scanner" onClick={start} className={secondaryBtnCls}>
        {hardwareText(lang, 'test_scanner')}
      </button>
      {isOpen && (
        <input
          ref={focus}
          readOnly
          data-testid="hw-scan-input"
          aria-label={hardwareText(lang, 'scan_now')}
          placeholder={hardwareText(lang, 'scan_now')}
          onKeyDown={press}
          onBlur={() => setOpen(false)}
          className={`${inputCls} w-auto! min-w-0 grow basis-48`}
        />
      )}
      {scanned && (
        <bdi dir="ltr" data-testid="hw-scanned" className="min-w-0 break-all font-medium text-slate-900">
          {scanned}
        </bdi>
      )}
    </>
  )
}

/** Prints a page. Whether it came out, only the user sees. */
export function PrinterTest({ kind }: { kind: 'receipt' | 'label' }) {
  const { lang } = useLanguage()

  function print() {
    printHtmlInFrame(deviceTestPageHtml(hardwareText(lang, `${kind}_page`)))
    noteDeviceResult(kind, 'command_sent')
  }

  return (
    <button type="button" data-testid={`hw-test-${kind}`} onClick={print} className={secondaryBtnCls}>
      {hardwareText(lang, `test_${kind}`)}
    </button>
  )
}

/** Links the drawer by the printer that it hangs on, and tries to open it. */
export function DrawerTest() {
  const { lang } = useLanguage()
  const { note } = useDevicesStatus().drawer
  const [busy, setBusy] = useState(false)
  if (note === 'unsupported_browser') return null

  async function link() {
    setBusy(true)
    const isLinked = await linkDrawer()
    // A failed attempt leaves the recorded result as it was.
    if (isLinked) noteDeviceResult('drawer')
    setBusy(false)
    showToast(hardwareText(lang, isLinked ? 'linked' : 'link_failed'), isLinked ? 'success' : 'error')
  }

  async function open() {
    setBusy(true)
    const isSent = await openCashDrawer()
    // True means that the command went out, not that the drawer opened, so it is not recorded as
    // confirmed.
    noteDeviceResult('drawer', isSent ? 'command_sent' : 'error')
    setBusy(false)
    showToast(hardwareText(lang, isSent ? 'pulse_sent' : 'pulse_failed'), isSent ? 'info' : 'error')
  }

  function unlink() {
    unlinkDrawer()
    // A result belongs to the drawer that was linked, so it must not outlast the link.
    changeDevice('drawer', { result: undefined })
  }

  if (note === 'not_linked') {
    return (
      <button type="button" data-testid="hw-link-drawer" disabled={busy} onClick={link} className={secondaryBtnCls}>
        {hardwareText(lang, 'link_drawer')}
      </button>
    )
  }
  return (
    <>
      <button type="button" data-testid="hw-test-drawer" disabled={busy} onClick={open} className={secondaryBtnCls}>
        {hardwareText(lang, 'test_drawer')}
      </button>
      <button type="button" disabled={busy} onClick={unlink} className={secondaryBtnCls}>
        {hardwareText(lang, 'unlink')}
      </button>
    </>
  )
}
