/** Keeps a date, a code or a phone number in its order inside Arabic text. */
export const ltr = (text: string): string => `\u2066${text}\u2069`
