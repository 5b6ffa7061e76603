/** Puts values in place of the {name} tokens of a text; a missing value leaves nothing behind. */
export const fillTemplate = (
  text: string | null | undefined,
  values: Record<string, string | number | null | undefined> = {},
): string => (text ?? '').replace(/\{(\w+)\}/g, (_, name: string) => String(values[name] ?? ''))
