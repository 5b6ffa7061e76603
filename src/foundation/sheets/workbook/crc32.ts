const POLYNOMIAL = 0xedb88320

const TABLE = Int32Array.from({ length: 256 }, (_, byte) => {
  let rest = byte
  for (let bit = 0; bit < 8; bit++) rest = rest & 1 ? (rest >>> 1) ^ POLYNOMIAL : rest >>> 1
  return rest
})

/** The checksum that ZIP archives hold of each file. */
export function crc32(bytes: Uint8Array): number {
  let crc = -1
  for (let at = 0; at < bytes.length; at++) crc = TABLE[(crc ^ bytes[at]) & 255] ^ (crc >>> 8)
  return ~crc >>> 0
}

/** Multiplies two remainders of the checksum's polynomial; their highest bit stands for 1. */
function multiply(left: number, right: number): number {
  let product = 0
  let factor = right
  for (let bit = 31; bit >= 0; bit--) {
    if ((left >>> bit) & 1) product ^= factor
    factor = factor & 1 ? (factor >>> 1) ^ POLYNOMIAL : factor >>> 1
  }
  return product
}

/** The checksum of a text from those of its two halves, so that they can be worked out at the same time. */
export function joinedCrc32(first: number, second: number, secondLength: number): number {
  // The first half moves up by as many bytes as follow it: 0x800000 is one byte, and each square doubles them.
  let moved = first
  let power = 0x800000
  for (let bytes = secondLength; bytes > 0; bytes = Math.floor(bytes / 2)) {
    if (bytes % 2 === 1) moved = multiply(power, moved)
    power = multiply(power, power)
  }
  return (moved ^ second) >>> 0
}
