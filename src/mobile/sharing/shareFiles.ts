import { downloadFile } from '../../foundation/sheets/download'
import { isCancelled, isNativeApp, nativePlugin } from '../native/bridge'

export interface ExportFile {
  /** With its extension. */
  name: string
  blob: Blob
}

/** A name without the characters that some system forbids in files. */
export const fileNameOf = (name: string): string => name.replace(/[\\/:*?"<>|]+/g, '-')

async function base64Of(blob: Blob): Promise<string> {
  const reader = new FileReader()
  await new Promise((resolve, reject) => {
    reader.onload = resolve
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
  return String(reader.result).split(',')[1]
}

/** Writes files into a folder of the phone and gives their addresses there. */
async function writeFiles(files: readonly ExportFile[], directory: 'CACHE' | 'DOCUMENTS', folder: string) {
  const addresses: string[] = []
  for (const { name, blob } of files) {
    const file = { path: `${folder}/${name}`, data: await base64Of(blob), directory, recursive: true as const }
    addresses.push((await nativePlugin('Filesystem').writeFile(file)).uri)
  }
  return addresses
}

function downloadFiles(files: readonly ExportFile[]): void {
  for (const { name, blob } of files) downloadFile(blob, blob.type, name)
}

/** Hands files to an app that the employee chooses, or downloads them where the browser can't. */
export async function shareFiles(files: readonly ExportFile[]): Promise<'shared' | 'saved'> {
  const title = files[0].name
  if (isNativeApp()) {
    const addresses = await writeFiles(files, 'CACHE', 'scans')
    try {
      await nativePlugin('Share').share({ title, files: addresses, dialogTitle: 'حفظ أو مشاركة المستند' })
    } catch (error) {
      if (!isCancelled(error)) throw error
    }
    return 'shared'
  }
  const sent = { title, files: files.map(({ name, blob }) => new File([blob], name, { type: blob.type })) }
  if (navigator.canShare?.(sent)) {
    try {
      await navigator.share(sent)
      return 'shared'
    } catch (error) {
      // Whoever closes the sheet wants nothing else.
      if (error instanceof DOMException && error.name === 'AbortError') return 'shared'
    }
  }
  downloadFiles(files)
  return 'saved'
}

/** Opens a chat with the files ready to send; where that isn't possible, shares them. */
export async function sendFilesToWhatsApp(
  files: readonly ExportFile[],
  number: string,
): Promise<'chat' | 'shared' | 'saved'> {
  if (isNativeApp()) {
    const paths = await writeFiles(files, 'CACHE', 'scans')
    const mime = files.length === 1 ? files[0].blob.type : 'image/jpeg'
    try {
      if ((await nativePlugin('WhatsAppShare').send({ number, paths, mime })).opened) return 'chat'
    } catch {
      // Any other way will do.
    }
  }
  return shareFiles(files)
}

/** Saves files where the employee finds them without this app, and says where; null when the phone refuses. */
export async function saveFilesToPhone(files: readonly ExportFile[]): Promise<string | null> {
  if (!isNativeApp()) {
    downloadFiles(files)
    return 'التنزيلات'
  }
  try {
    await writeFiles(files, 'DOCUMENTS', 'NAVO')
    return 'المستندات ← NAVO'
  } catch {
    return null
  }
}
