import { isCancelled, isNativeApp, nativePlugin } from './bridge'

/** Whether the phone has a scanner of its own, which the app can open. */
export const hasNativeScanner = (): boolean => isNativeApp() && window.Capacitor?.getPlatform() === 'android'

export type NativeScan = { pages: Blob[]; error?: undefined } | { pages?: undefined; error: 'installing' | 'failed' }

/** Lets the phone's own scanner take pages; none when the employee closes it. */
export async function runNativeScanner(pageLimit = 20): Promise<NativeScan> {
  try {
    const scanner = nativePlugin('DocumentScanner')
    if (!(await scanner.isGoogleDocumentScannerModuleAvailable()).available) {
      await scanner.installGoogleDocumentScannerModule()
      return { error: 'installing' }
    }
    const { scannedImages = [] } = await scanner.scanDocument({
      galleryImportAllowed: true,
      pageLimit,
      resultFormats: 'JPEG',
      scannerMode: 'FULL',
    })
    const pages: Blob[] = []
    for (const path of scannedImages) {
      const file = await fetch(window.Capacitor?.convertFileSrc(path) ?? path)
      pages.push(await file.blob())
    }
    return { pages }
  } catch (error) {
    return isCancelled(error) ? { pages: [] } : { error: 'failed' }
  }
}
