const SAVE_ERROR_TEXTS: Record<string, string> = {
  branch_not_in_tenant: 'الفرع المختار غير صالح.',
  inventory_code_taken: 'هذا الرمز مستخدم بالفعل — اختر رمزاً آخر',
  inventory_barcode_taken: 'هذا الباركود مستخدم لصنف آخر',
}

/** What a user reads when the server refuses a save: its own text for a known code, else the message as it came. */
export function saveErrorText(message: string): string {
  const code = Object.keys(SAVE_ERROR_TEXTS).find(known => message.includes(known))
  return code ? SAVE_ERROR_TEXTS[code] : message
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
