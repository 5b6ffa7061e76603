export interface PdfPage {
  /** The bytes of a JPEG image. */
  jpeg: Uint8Array
  /** In pixels. */
  w: number
  h: number
}

/** The width of A4 in points. */
const PAGE_WIDTH = 595

/** A PDF 1.4 whose pages are images, each as it is and as wide as the page. */
export function writeScanPdf(pages: readonly PdfPage[]): Uint8Array<ArrayBuffer> {
  if (pages.length === 0) throw new Error('no_pages')
  const parts: Uint8Array[] = []
  let length = 0
  const offsets: number[] = []
  function write(part: string | Uint8Array) {
    const bytes = typeof part === 'string' ? new TextEncoder().encode(part) : part
    parts.push(bytes)
    length += bytes.length
  }
  /** Objects come in the order of their numbers, from 1 on. */
  function writeObject(...body: (string | Uint8Array)[]) {
    offsets.push(length)
    for (const part of [`${offsets.length} 0 obj\n`, ...body, '\nendobj\n']) write(part)
  }

  // What isn't ASCII tells programs that the file isn't a text.
  write('%PDF-1.4\n%âãÏÓ\n')
  writeObject('<< /Type /Catalog /Pages 2 0 R >>')
  const kids = pages.map((_, place) => `${3 + 3 * place} 0 R`).join(' ')
  writeObject(`<< /Type /Pages /Kids [${kids}] /Count ${pages.length} >>`)
  for (const [place, { jpeg, w, h }] of pages.entries()) {
    const image = 4 + 3 * place
    const height = Math.round((PAGE_WIDTH * h) / w)
    const drawing = `q ${PAGE_WIDTH} 0 0 ${height} 0 0 cm /Im0 Do Q`
    writeObject(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${PAGE_WIDTH} ${height}] ` +
        `/Resources << /XObject << /Im0 ${image} 0 R >> >> /Contents ${image + 1} 0 R >>`,
    )
    writeObject(
      `<< /Type /XObject /Subtype /Image /Width ${w} /Height ${h} /ColorSpace /DeviceRGB /BitsPerComponent 8 ` +
        `/Filter /DCTDecode /Length ${jpeg.length} >>\nstream\n`,
      jpeg,
      '\nendstream',
    )
    writeObject(`<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`)
  }

  const table = length
  write(`xref\n0 ${offsets.length + 1}\n0000000000 65535 f \n`)
  for (const offset of offsets) write(`${String(offset).padStart(10, '0')} 00000 n \n`)
  write(`trailer\n<< /Size ${offsets.length + 1} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF\n`)

  const file = new Uint8Array(length)
  let at = 0
  for (const part of parts) {
    file.set(part, at)
    at += part.length
  }
  return file
}
