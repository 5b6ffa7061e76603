/** What was cancelled reads and looks the same in every register; Arabic has one word for each gender. */
export const CANCELLED = { ar: 'ملغى', en: 'Cancelled', tone: 'off' } as const
export const CANCELLED_F = { ...CANCELLED, ar: 'ملغاة' } as const
