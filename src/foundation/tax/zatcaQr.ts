import { vatDigits } from './taxDataIssues'

/** One field of the authority's record: its tag, its length in bytes, its bytes. */
function tlvField(tag: number, value: string | null | undefined): Uint8Array {
  // The length has one byte, so longer names are cut there, also inside a letter.
  const bytes = new TextEncoder().encode(value ?? '').slice(0, 255)
  return Uint8Array.of(tag, bytes.length, ...bytes)
}

export interface ZatcaQrFields {
  sellerName?: string | null
  vatNumber?: string | null
  /** ISO 8601; now when absent. */
  timestamp?: string | null
  total?: number | string | null
  vatTotal?: number | string | null
}

/** The text behind the QR code of a tax invoice or note; empty when it can't be built. */
export function zatcaQrValue({ sellerName, vatNumber, timestamp, total, vatTotal }: ZatcaQrFields): string {
  const amount = (value: typeof total) => Number(value || 0).toFixed(2)
  try {
    // Documents keep the number as it was stored then, also with marks that came along when it was pasted.
    const values = [
      sellerName,
      vatDigits(vatNumber),
      timestamp || new Date().toISOString(),
      amount(total),
      amount(vatTotal),
    ]
    return btoa(values.map((value, index) => String.fromCharCode(...tlvField(index + 1, value))).join(''))
  } catch {
    return ''
  }
}
