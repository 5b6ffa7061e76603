/** Keeps a date, a code or a phone number in its order inside Arabic text. */
export const ltr = (text: string): string => `\u2066${text}\u2069`

/** Sets a name apart in a sentence: neither turns the other around, whichever language each is in. */
export const apart = (name: string): string => `\u2068${name}\u2069`
