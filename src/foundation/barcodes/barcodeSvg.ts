import JsBarcode from 'jsbarcode'
import { barcodeFormat } from './barcodes'

/** The markup of a barcode with its text below; empty for a text that has none. */
export function barcodeSvg(text: string | null | undefined): string {
  const format = barcodeFormat(text)
  if (!text || !format) return ''
  try {
    const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
    JsBarcode(drawing, text.trim(), { format, width: 2, height: 40, fontSize: 14, margin: 0, displayValue: true })
    drawing.setAttribute('preserveAspectRatio', 'xMidYMid meet')
    return drawing.outerHTML
  } catch {
    return ''
  }
}
