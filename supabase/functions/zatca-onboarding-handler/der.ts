// As much of ASN.1's binary form as a certificate request needs.

const text = new TextEncoder()

/**
 * Copies the parts into one new array in the order given, and no parts make an empty one.
 */
function joined(parts: Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((size, part) => size + part.length, 0))
  let at = 0
  for (const part of parts) {
    whole.set(part, at)
    at += part.length
  }
  return whole
}

/** A value of the kind that `tag` says. */
export function value(tag: number, ...content: Uint8Array[]): Uint8Array {
  const inside = joined(content)
  const size = inside.length
  // Sizes up to 127 take one byte, up to 255 the mark 0x81 and one byte, larger ones 0x82 and two:
  // 300 becomes 82 01 2c. Content must stay below 65536 bytes.
  const length = size < 0x80 ? [size] : size < 0x100 ? [0x81, size] : [0x82, size >> 8, size & 0xff]
  return joined([Uint8Array.of(tag, ...length), inside])
}

export const sequence = (...parts: Uint8Array[]): Uint8Array => value(0x30, ...parts)
export const set = (...parts: Uint8Array[]): Uint8Array => value(0x31, ...parts)
export const octets = (content: Uint8Array): Uint8Array => value(0x04, content)
/**
 * The leading zero says that no bits of the last byte are unused, as the content is whole bytes.
 */
export const bits = (content: Uint8Array): Uint8Array => value(0x03, Uint8Array.of(0), content)
export const utf8 = (content: string): Uint8Array => value(0x0c, text.encode(content))
export const printable = (content: string): Uint8Array => value(0x13, text.encode(content))

/** An object identifier, such as 2.5.4.3. */
export function identifier(dotted: string): Uint8Array {
  const [first, second, ...rest] = dotted.split('.').map(Number)
  // The first two numbers share one place: 2.5 becomes 2 * 40 + 5 = 85.
  const bytes = [first * 40 + second, ...rest].flatMap(number => {
    const digits = [number & 0x7f]
    // Seven bits go into each byte, and a set high bit says that more follow: 840 becomes 86 48.
    for (let left = number >> 7; left > 0; left >>= 7) digits.unshift((left & 0x7f) | 0x80)
    return digits
  })
  return value(0x06, Uint8Array.from(bytes))
}
