import { type PdfPage, writeScanPdf } from './scanPdf'
import { type ExportFile, fileNameOf } from './shareFiles'

interface Document {
  name: string
  /** JPEG images. */
  pages: readonly Blob[]
}

export const safeFileName = (name: string): string => fileNameOf(name || 'scan').slice(0, 60)

export async function scanToPdfBlob({ pages }: Document): Promise<Blob> {
  const images: PdfPage[] = []
  for (const page of pages) {
    const image = await createImageBitmap(page)
    images.push({ jpeg: new Uint8Array(await page.arrayBuffer()), w: image.width, h: image.height })
    image.close()
  }
  return new Blob([writeScanPdf(images)], { type: 'application/pdf' })
}

export const pdfFiles = async (document: Document): Promise<ExportFile[]> => [
  { name: `${safeFileName(document.name)}.pdf`, blob: await scanToPdfBlob(document) },
]

export const imageFiles = async ({ name, pages }: Document): Promise<ExportFile[]> =>
  pages.map((blob, place) => ({ name: `${safeFileName(name)}-${place + 1}.jpg`, blob }))
