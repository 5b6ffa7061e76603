import { keptRecords } from '../keptRecords'

/** A document of this phone. */
export interface ScanDocument {
  id: string
  name: string
  /** When it was first saved: an ISO text. */
  created: string
  /** JPEG images. */
  pages: Blob[]
}

export const {
  list: listScans,
  get: getScan,
  put: putScan,
  remove: deleteScan,
  clear: clearScans,
} = keptRecords<ScanDocument>('navo-scans', 'docs')
