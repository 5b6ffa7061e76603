import { tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/toasts'
import { openWindow, printInWindow } from '../../foundation/paper/printWindow'
import { storedLang } from '../../foundation/text/language'
import { statementText } from './texts'

/** Prints a document that has yet to be read: a browser opens a window only while the user's press lasts. */
export async function printWhenReady(make: () => Promise<string>): Promise<void> {
  const opened = openWindow()
  if (!opened) return showToast(`⚠️ ${statementText(storedLang(), 'window_refused')}`)
  try {
    printInWindow(opened, await make())
  } catch (error) {
    opened.close()
    tellFailure(error)
  }
}
