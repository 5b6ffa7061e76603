import { tellFailure } from '../../foundation/forms/saveMessages'
import { openWindow, printInWindow } from '../../foundation/paper/printWindow'
import type { PrintedRequest } from './requestDocument'

/** Prints a request with its documented approvals; false when the browser refused the window. */
export async function printRequest(printed: PrintedRequest): Promise<boolean> {
  // Browsers open windows only in answer to the click itself.
  const opened = openWindow({ width: 850, height: 1100 })
  if (!opened) return false
  try {
    const { requestDocument } = await import('./requestDocument')
    printInWindow(opened, requestDocument(printed))
  } catch (error) {
    opened.close()
    tellFailure(error)
  }
  return true
}
