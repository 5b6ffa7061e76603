import { keptRecords } from '../keptRecords'
import type { ScanDocument } from './scans'

export interface Desk {
  /** Photos that are to become pages. */
  photos: Blob[]
  draft: ScanDocument | null
  /** Whether the draft is among the phone's documents as it is now. */
  isKept: boolean
}

const desks = keptRecords<Desk & { id: string; created: string }>('navo-scan-desk', 'desk')

/** What is being scanned, for the page that is loaded next. */
export const readDesk = () => desks.get('desk')
export const writeDesk = (desk: Desk) => desks.put({ id: 'desk', created: '', ...desk })
export const clearDesk = desks.clear
