import { showToast } from '../kit/notices/toasts'
import { reportText } from '../lists/texts'
import { riyadhTimestamp } from '../text/dates'
import { storedLang } from '../text/language'

/** Riyadh's time as printed documents show it: DD/MM/YYYY HH:MM. */
export function printStamp(): string {
  const [year, month, day, time] = riyadhTimestamp(new Date()).split(/[- ]/)
  return `${day}/${month}/${year} ${time.slice(0, 5)}`
}

export interface WindowSize {
  width?: number
  height?: number
}

/** An empty window for a document that isn't ready yet; null when the browser refused it. */
export const openWindow = ({ width = 1000, height = 1100 }: WindowSize = {}): Window | null =>
  window.open('', '_blank', `width=${width},height=${height}`)

export const tellRefused = (): void => showToast(`⚠️ ${reportText(storedLang(), 'window_refused')}`)

export function printInWindow(opened: Window, html: string, delay = 400): void {
  if (opened.closed) return
  opened.document.write(html)
  // Until it is printed, the end of a long table is laid out for the paper only; closing begins with the screen.
  const { classList } = opened.document.documentElement
  classList.add('printing')
  opened.document.close()
  opened.focus()
  // The new window needs a moment to lay out the page and load the logo; it may be closed by then.
  setTimeout(() => {
    try {
      opened.print()
    } catch {}
    classList.remove('printing')
  }, delay)
}

/** Shows a document in a window of its own and prints it; false when the browser refused the window. */
export function openPrintWindow(html: string, size?: WindowSize, delay?: number): boolean {
  const opened = openWindow(size)
  if (opened) printInWindow(opened, html, delay)
  else tellRefused()
  return !!opened
}

export const printHtmlWindow = (html: string): boolean => openPrintWindow(html, { width: 900, height: 800 }, 350)
