/*
 * Reads a barcode out of a picture by running the ZXing library inside the given page, where the
 * browser decodes the image.
 */
import { createRequire } from 'node:module'
import type { Page } from 'playwright-core'

/** The format and text of the barcode in a picture, as a scanner reads it; undefined when it can't. */
export async function readBarcode(page: Page, picture: Buffer): Promise<[format: string, text: string] | undefined> {
  // An ES module has no require of its own, so one is made to find the file. Loaded as a script,
  // it puts ZXing on window.
  await page.addScriptTag({ path: createRequire(import.meta.url).resolve('@zxing/library/umd/index.min.js') })
  return page.evaluate(
    async source => {
      const image = new Image()
      image.src = source
      await image.decode()
      const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!
      context.drawImage(image, 0, 0)
      const { data, width, height } = context.getImageData(0, 0, image.width, image.height)
      // Label printers know black and white alone.
      const dots = Uint8ClampedArray.from({ length: width * height }, (_, dot) => (data[4 * dot] < 128 ? 0 : 255))
      const { ZXing } = window as unknown as { ZXing: typeof import('@zxing/library') }
      const bitmap = new ZXing.BinaryBitmap(
        new ZXing.HybridBinarizer(new ZXing.RGBLuminanceSource(dots, width, height)),
      )
      try {
        const found = new ZXing.MultiFormatReader().decode(bitmap)
        // The format is a number in an enum, which is turned into its name here.
        return [ZXing.BarcodeFormat[found.getBarcodeFormat()], found.getText()] as [string, string]
      } catch {
        // The reader throws when it finds no code.
        return undefined
      }
    },
    `data:image/png;base64,${picture.toString('base64')}`,
  )
}
