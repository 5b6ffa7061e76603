import { createStore } from '../../foundation/store'
import { datedName, newKeptId } from '../keptId'
import type { ScanDocument } from './scans'

/** What is being scanned. It outlives the screen: a tap on another tab throws no page away. */
export const scanDesk = createStore<{
  /** Photos that are to become pages. */
  photos: Blob[]
  draft: ScanDocument | null
  /** Whether the phone keeps the draft as it is now. */
  isKept: boolean
}>({ photos: [], draft: null, isKept: true })

export const draftNow = (): ScanDocument =>
  scanDesk.get().draft ?? {
    id: newKeptId('sc-', 4),
    name: datedName('مستند'),
    created: new Date().toISOString(),
    pages: [],
  }
export const changeDraft = (changes: Partial<ScanDocument>) =>
  scanDesk.set({ draft: { ...draftNow(), ...changes }, isKept: false })
export const dropDraft = () => scanDesk.set({ draft: null, photos: [], isKept: true })
