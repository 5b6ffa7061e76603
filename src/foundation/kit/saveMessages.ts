import { tableText } from '../backend/texts'
import { storedLang } from '../text/language'

const REFUSALS = ['branch_not_in_tenant', 'inventory_code_taken', 'inventory_barcode_taken'] as const

/** What a user reads when the server refuses a save: its own text for a known code, else the message as it came. */
export function saveErrorText(message: string): string {
  const code = REFUSALS.find(known => message.includes(known))
  return code ? tableText(storedLang(), code) : message
}

/** A refusal of the database without the code that stands before its words. */
export const refusalWords = (message: string): string => message.replace(/^[a-z]+(_[a-z]+)+: /, '')

const DATE_FIELD = /^date$|^date_|(_date|_at|expiry|expires|_start|_end)$/

/** The record as the database takes it: a cleared date field is null, never an empty text. */
export function blankDatesToNull(record: object): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(record).map(([name, value]) => [name, value === '' && DATE_FIELD.test(name) ? null : value]),
  )
}
