/**
 * Lists the fonts an ad may use and brings in the web fonts that a design needs. The table is the
 * single source: the key type, the list of accepted keys and the lookup map are all derived from
 * it, so a new font takes one entry. Drawing code gets a CSS stack by key, while the loader adds a
 * stylesheet link to the page for fonts that have a family.
 */
interface AdFont {
  key: string
  label: string
  stack: string
  /** What the web-font service is asked for; nothing for fonts that every device has. */
  family?: string
}

/**
 * The literal types of the keys make up AdFontKey, so "as const" has to stay. The first entry also
 * serves as the fallback for unknown keys.
 */
export const AD_FONTS = [
  { key: 'cairo', label: 'Cairo', stack: "'Cairo', Tahoma, sans-serif", family: 'Cairo:wght@400;700;900' },
  { key: 'tajawal', label: 'Tajawal', stack: "'Tajawal', Tahoma, sans-serif", family: 'Tajawal:wght@400;700;900' },
  { key: 'almarai', label: 'Almarai', stack: "'Almarai', Tahoma, sans-serif", family: 'Almarai:wght@400;700;800' },
  { key: 'changa', label: 'Changa', stack: "'Changa', Tahoma, sans-serif", family: 'Changa:wght@400;700;800' },
  { key: 'lalezar', label: 'Lalezar (عناوين)', stack: "'Lalezar', 'Cairo', sans-serif", family: 'Lalezar' },
  { key: 'reem', label: 'Reem Kufi', stack: "'Reem Kufi', Tahoma, serif", family: 'Reem+Kufi:wght@400;700' },
  { key: 'messiri', label: 'El Messiri', stack: "'El Messiri', Tahoma, serif", family: 'El+Messiri:wght@400;700' },
  { key: 'amiri', label: 'Amiri (نسخ)', stack: "'Amiri', 'Times New Roman', serif", family: 'Amiri:wght@400;700' },
  { key: 'poppins', label: 'Poppins', stack: "'Poppins', 'Cairo', sans-serif", family: 'Poppins:wght@400;700;900' },
  {
    key: 'montserrat',
    label: 'Montserrat',
    stack: "'Montserrat', 'Cairo', sans-serif",
    family: 'Montserrat:wght@400;700;900',
  },
  {
    key: 'playfair',
    label: 'Playfair Display',
    stack: "'Playfair Display', 'Amiri', serif",
    family: 'Playfair+Display:wght@400;700;900',
  },
  { key: 'system', label: 'System', stack: "system-ui, 'Segoe UI', Tahoma, sans-serif" },
] as const satisfies readonly AdFont[]

export type AdFontKey = (typeof AD_FONTS)[number]['key']

export const AD_FONT_KEYS = AD_FONTS.map(font => font.key)

/**
 * Keyed by plain string, so that a key that isn't in the table can be looked up and simply finds
 * nothing.
 */
const AD_FONTS_BY_KEY = new Map<string, AdFont>(AD_FONTS.map(font => [font.key, font]))

export const fontStack = (key: string): string => (AD_FONTS_BY_KEY.get(key) ?? AD_FONTS[0]).stack

/** Asks for the web fonts of a design. Its texts show in the next font of the stack until they come. */
export function loadAdFonts(keys: readonly string[]): void {
  // Without a DOM, as in rendering on a server, there is nowhere to put a link.
  if (typeof document === 'undefined') return
  for (const key of keys) {
    const id = `adfont-${key}`
    const family = AD_FONTS_BY_KEY.get(key)?.family
    // The link's id in the page records what was asked for, so repeated keys and later calls add
    // nothing. An unknown key has no family and is skipped like 'system'.
    if (!family || document.getElementById(id)) continue
    const link = document.createElement('link')
    link.id = id
    link.rel = 'stylesheet'
    // The family goes in as written in the table, where spaces are already plus signs; encoding it
    // again would break the names.
    link.href = `https://fonts.googleapis.com/css2?family=${family}&display=swap`
    document.head.append(link)
  }
}
