const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

// XML has no way to write most control characters.
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the ones that it lacks.
const SPECIAL = /[&<>"\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g
const ANY_SPECIAL = new RegExp(SPECIAL.source)

/** A text inside an element or an attribute. */
export const xmlText = (text: string): string =>
  ANY_SPECIAL.test(text) ? text.replace(SPECIAL, character => ENTITIES[character] ?? '') : text

export const XML_HEAD = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n'
