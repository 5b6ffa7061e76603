const EXTENSION = /\.([a-z0-9]{1,5})$/i

/** In lower case; empty for names that end in none. */
export const fileExtension = (name: string): string => EXTENSION.exec(name)?.[1].toLowerCase() ?? ''

/** The name before its extension, with a hyphen for whatever stands between the characters that are kept. */
export const fileStem = (name: string, others: RegExp, longest: number): string =>
  name
    .replace(EXTENSION, '')
    .normalize('NFKD')
    .replace(others, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, longest)

/** All that is no plain letter, digit, underscore or hyphen. */
export const NOT_PLAIN = /[^\w-]+/g
