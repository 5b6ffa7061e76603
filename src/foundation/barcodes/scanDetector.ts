/** The longest time between two characters of a scan, in milliseconds. */
export const SCAN_GAP_MS = 50
export const SCAN_MIN_LENGTH = 4

interface ScanOptions {
  gapMs?: number
  minLen?: number
  /** A scanner that sends a code twice within this time sent it once. */
  dedupeMs?: number
  /** The key that ends a scan. */
  suffix?: string
}

/** Tells the codes of a scanner, which types like a keyboard, from what a person types: by the time between keys. */
export function createScanDetector({
  gapMs = SCAN_GAP_MS,
  minLen = SCAN_MIN_LENGTH,
  dedupeMs = 400,
  suffix = 'Enter',
}: ScanOptions = {}) {
  let typed = ''
  let typedAt = Number.NEGATIVE_INFINITY
  let delivered = { code: '', at: Number.NEGATIVE_INFINITY }

  return {
    /** The code that a key completes, if any. */
    feed(key: string, time: number): string | null {
      if (key === suffix) {
        const code = typed
        typed = ''
        const repeated = code === delivered.code && time - delivered.at < dedupeMs
        if (code.length < minLen || repeated) return null
        delivered = { code, at: time }
        return code
      }
      if (key.length > 1) return null
      if (time - typedAt > gapMs) typed = ''
      typed += key
      typedAt = time
      return null
    },
    /** How many characters came as quickly as a scanner types. */
    collected: () => typed.length,
    reset() {
      typed = ''
      typedAt = Number.NEGATIVE_INFINITY
    },
  }
}
