/** The standard rate of VAT. */
export const VAT_PERCENT = 15

/** The same rate, to multiply an amount by. */
export const VAT_FRACTION = VAT_PERCENT / 100
