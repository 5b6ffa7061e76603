import { tellFailure } from '../forms/saveMessages'
import { showToast } from '../kit/notices/toasts'
import { reportText } from '../lists/texts'
import { storedLang } from '../text/language'
import { openWindow, printInWindow } from './printWindow'

/** Prints a document that has yet to be read: a browser opens a window only while the user's press lasts. */
export async function printWhenReady(make: () => Promise<string>): Promise<void> {
  const opened = openWindow()
  if (!opened) return showToast(`⚠️ ${reportText(storedLang(), 'window_refused')}`)
  try {
    printInWindow(opened, await make())
  } catch (error) {
    opened.close()
    tellFailure(error)
  }
}
