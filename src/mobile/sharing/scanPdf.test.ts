import { expect, test } from 'vitest'
import { writeScanPdf } from './scanPdf'

const page = { jpeg: new Uint8Array(100).fill(0xaa), w: 1000, h: 1414 }
const textOf = (file: Uint8Array) => new TextDecoder('latin1').decode(file)

/** Where a reader finds each object, by the table at the end. */
function offsetsOf(text: string): number[] {
  const table = text.slice(Number(/startxref\n(\d+)\n%%EOF\n$/.exec(text)?.[1]))
  expect(table).toMatch(/^xref\n0 (\d+)\n0{10} 65535 f \n(\d{10} 00000 n \n)+trailer\n/)
  return [...table.matchAll(/(\d{10}) 00000 n /g)].map(([, offset]) => Number(offset))
}

test('one page is written to the byte', () => {
  const text = textOf(writeScanPdf([page]))
  expect(text).toHaveLength(787)
  expect(offsetsOf(text)).toEqual([19, 68, 125, 255, 524])
  expect(text).toContain('/MediaBox [0 0 595 841]')
  expect(text).toContain('<< /Length 30 >>')
  expect(text).toContain('startxref\n604\n')
})

test('each of several pages has its own image', () => {
  const text = textOf(writeScanPdf([page, { ...page, w: 1414, h: 1000 }, page]))
  expect(text).toContain('/Kids [3 0 R 6 0 R 9 0 R] /Count 3')
  expect(text).toContain('/Size 12 /Root 1 0 R')
  expect(text).toContain('/MediaBox [0 0 595 421]')
  for (const [place, offset] of offsetsOf(text).entries()) {
    expect(text.slice(offset)).toMatch(new RegExp(`^${place + 1} 0 obj\n`))
  }
})

test('there is no file without a page', () => {
  expect(() => writeScanPdf([])).toThrow('no_pages')
})
