import { tellFailure } from '../forms/saveMessages'
import { openWindow, printInWindow, tellRefused } from './printWindow'

/**
 * Prints a document that has yet to be read: a browser opens a window only while the user's press lasts. Null is for one
 * that there is nothing to print of, as the user knows by then.
 */
export async function printWhenReady(make: () => Promise<string | null>): Promise<void> {
  const opened = openWindow()
  if (!opened) return tellRefused()
  try {
    const html = await make()
    if (html === null) opened.close()
    else printInWindow(opened, html)
  } catch (error) {
    opened.close()
    tellFailure(error)
  }
}
