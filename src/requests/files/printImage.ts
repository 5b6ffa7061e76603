import { openWindow } from '../../foundation/paper/printWindow'

/** Prints one picture on a page of its own; false when the browser refused the window. */
export function printImage(source: string, title: string): boolean {
  const opened = openWindow({ width: 900, height: 700 })
  if (!opened) return false
  const { document } = opened
  document.write(
    `<!doctype html><title>${title.replace(/[<>&]/g, '')}</title>` +
      '<body style="margin:0;min-height:100vh;display:grid;place-items:center">' +
      '<img alt="" style="max-width:100vw;max-height:100vh">',
  )
  document.close()
  const [image] = document.images
  image.onload = () => opened.setTimeout(() => opened.print(), 150)
  image.src = source
  return true
}
