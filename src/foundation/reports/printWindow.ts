import { riyadhTimestamp } from '../text/dates'

/** Riyadh's time as printed documents show it: DD/MM/YYYY HH:MM. */
export function printStamp(): string {
  const [year, month, day, time] = riyadhTimestamp(new Date()).split(/[- ]/)
  return `${day}/${month}/${year} ${time.slice(0, 5)}`
}

export interface WindowSize {
  width?: number
  height?: number
}

/** Shows a document in a window of its own and prints it; false when the browser refused the window. */
export function openPrintWindow(html: string, { width = 1000, height = 1100 }: WindowSize = {}, delay = 400): boolean {
  const opened = window.open('', '_blank', `width=${width},height=${height}`)
  if (!opened) return false
  opened.document.write(html)
  opened.document.close()
  opened.focus()
  // The new window needs a moment to lay out the page and load the logo; it may be closed by then.
  setTimeout(() => {
    try {
      opened.print()
    } catch {}
  }, delay)
  return true
}

export const printHtmlWindow = (html: string): boolean => openPrintWindow(html, { width: 900, height: 800 }, 350)
