import { flushSync } from 'react-dom'
import { createScanDetector, SCAN_GAP_MS, SCAN_MIN_LENGTH } from '../../foundation/barcodes/scanDetector'
import { toLatinDigits } from '../../foundation/text/numbers'
import { scannerKey } from './scannerKey'
import { parseScanText } from './scanText'

/** What came as quickly as a scan waits this long for the Enter that makes it one. */
const ENTER_MS = 500

const TYPED_INPUTS = /^(text|search|tel|url|email|number|password)$/
const MODIFIERS = /^(Shift|CapsLock|NumLock)$/
/** "F2" or "Backspace"; on an Arabic keyboard one key gives two letters. */
const isNamed = (key: string) => /^[A-Za-z0-9]{2,}$/.test(key)

/** Whether a key would enter or choose something in an element. */
function takesKeys(element: EventTarget | null): boolean {
  if (element instanceof HTMLInputElement) return TYPED_INPUTS.test(element.type) && !element.readOnly
  if (element instanceof HTMLTextAreaElement) return !element.readOnly
  return element instanceof HTMLSelectElement || (element instanceof HTMLElement && element.isContentEditable)
}

/** Does what the browser would have done with the keys of a person. */
function enterText(text: string): void {
  const field = document.activeElement
  if (field instanceof HTMLSelectElement) {
    const option = [...field.options].find(({ label }) => label.toLowerCase().startsWith(text.toLowerCase()))
    if (!option || option.selected) return
    option.selected = true
    field.dispatchEvent(new Event('change', { bubbles: true }))
  } else {
    const isSecret = field instanceof HTMLInputElement && field.type === 'password'
    // Unlike a new value, this keeps the caret and what can be undone.
    document.execCommand('insertText', false, isSecret ? text : toLatinDigits(text))
  }
}

/** "5*" in the field that has the focus means five of what is scanned next. */
function takeQuantity(code: string): string {
  const field = document.activeElement
  if (!(field instanceof HTMLInputElement) || !field.value.trim()) return code
  const text = field.value + code
  if (parseScanText(text).code !== code) return code
  field.select()
  document.execCommand('delete')
  return text
}

/**
 * Hands over what is scanned anywhere on the page, and keeps it out of the field or button that has the focus. Only time
 * tells a scanner from a person, so what is typed into a field shows a moment later. Returns what ends it.
 */
export function watchScans(onScan: (text: string) => void): () => void {
  const detector = createScanDetector()
  let held = ''
  let waiting: ReturnType<typeof setTimeout> | undefined

  /** Enters what was held back, because a person typed it. */
  function enterHeld() {
    clearTimeout(waiting)
    if (!held) return
    const text = held
    held = ''
    // An Enter that follows at once has to find it in the state of the screen.
    flushSync(() => enterText(text))
  }

  function letGo() {
    // Once it is in a field, no Enter makes it a scan.
    if (held && detector.collected() >= SCAN_MIN_LENGTH) detector.reset()
    enterHeld()
  }

  function pressEnter(event: KeyboardEvent) {
    const isScan = detector.collected() >= SCAN_MIN_LENGTH
    const code = detector.feed('Enter', event.timeStamp)
    if (!isScan) return letGo()
    clearTimeout(waiting)
    held = ''
    event.preventDefault()
    event.stopImmediatePropagation()
    // A code that a scanner sent twice is taken once.
    if (code) onScan(flushSync(() => takeQuantity(code)))
  }

  function onKeyDown(event: KeyboardEvent) {
    const { key } = event
    if (MODIFIERS.test(key)) return
    const isCommand = event.ctrlKey || event.altKey || event.metaKey
    if (isCommand || event.repeat || event.isComposing) return letGo()
    if (key === 'Enter') return pressEnter(event)
    if (isNamed(key)) return letGo()

    detector.feed(scannerKey(event), event.timeStamp)
    const isFirst = detector.collected() === 1
    if (isFirst) enterHeld()
    if (takesKeys(event.target)) {
      event.preventDefault()
      held += key
    } else if (key === ' ' && !isFirst) {
      // It would press a button.
      event.preventDefault()
    }
    clearTimeout(waiting)
    const patience = detector.collected() < SCAN_MIN_LENGTH ? SCAN_GAP_MS + 10 : ENTER_MS
    // On a busy page the next key can be waiting as well; it comes before a second timer.
    waiting = setTimeout(() => (waiting = setTimeout(letGo)), patience)
  }

  window.addEventListener('keydown', onKeyDown, true)
  window.addEventListener('pointerdown', letGo, true)
  return () => {
    letGo()
    window.removeEventListener('keydown', onKeyDown, true)
    window.removeEventListener('pointerdown', letGo, true)
  }
}
