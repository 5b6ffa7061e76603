/** An amount stands on one line with its currency, wherever the sentence around it breaks. */
export const unbroken = (value: string): string => value.replace(/(\d) (?=[A-Z]{3}\b)/g, '$1\u00a0')

/** Puts values in place of the {name} tokens of a text; a missing value leaves nothing behind. */
export const fillTemplate = (
  text: string | null | undefined,
  values: Record<string, string | number | null | undefined> = {},
): string => (text ?? '').replace(/\{(\w+)\}/g, (_, name: string) => unbroken(String(values[name] ?? '')))
