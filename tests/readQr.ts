/*
 * Reads a QR code by running jsQR inside the given page, on the pixels of a picture that the
 * browser has decoded.
 */
import { createRequire } from 'node:module'
import type { Page } from 'playwright-core'

/** What the QR code on a page says, read from a picture of it. */
export async function readQr(page: Page, picture: Buffer): Promise<string | undefined> {
  await page.addScriptTag({ path: createRequire(import.meta.url).resolve('jsqr') })
  return page.evaluate(
    async source => {
      // This function runs in the browser and can't reach the variables outside it, so the picture
      // comes in as a data URL.
      const image = new Image()
      image.src = source
      await image.decode()
      const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!
      context.drawImage(image, 0, 0)
      const { data, width, height } = context.getImageData(0, 0, image.width, image.height)
      const { jsQR } = window as unknown as { jsQR: typeof import('jsqr').default }
      // jsQR gives null when it finds no code, which becomes undefined here.
      return jsQR(data, width, height)?.data
    },
    `data:image/png;base64,${picture.toString('base64')}`,
  )
}
