/** The id of something that this phone alone keeps: when it was made, and some random characters. */
export function newKeptId(kind: string, randomCharacters: number): string {
  const random = [...crypto.getRandomValues(new Uint8Array(randomCharacters))].map(byte => (byte % 36).toString(36))
  return kind + Date.now().toString(36) + random.join('')
}
