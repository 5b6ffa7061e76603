/**
 * The short number of a paper whose record has none: the beginning of its id, or a digest of one that begins like many
 * others.
 */
export function paperNumber(id: string): string {
  if (/^[0-9a-f]{8}-/.test(id)) return id.slice(0, 8)
  let digest = 0x811c9dc5
  for (let at = 0; at < id.length; at++) digest = Math.imul(digest ^ id.charCodeAt(at), 0x01000193)
  return (digest >>> 0).toString(16).padStart(8, '0')
}
