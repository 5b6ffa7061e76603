/** A text that nobody can guess, of these characters. */
export const secretText = (characters: string, length: number): string =>
  [...crypto.getRandomValues(new Uint32Array(length))].map(value => characters[value % characters.length]).join('')
