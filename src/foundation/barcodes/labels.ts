/*
 * Checks a label job and turns its items into a printable HTML document. labelHtml writes the
 * markup of a single label, and labelSheetHtml joins such labels under a stylesheet measured from
 * the chosen template. validateLabelJob has to pass before the labels are repeated, since
 * labelDocument makes an array of qty entries and a fraction would throw there.
 */
import type { InventoryItem } from '../backend/schema'
import { priceWithVat } from '../tax/invoiceMaths'
import { escapeHtmlText } from '../text/html'
import { num } from '../text/numbers'
import { barcodeFormat } from './barcodes'

/** The rolls of label printers, in millimetres. */
export const LABEL_TEMPLATES = [
  { id: 'small', name: { ar: 'صغير 40×25 ملم', en: 'Small 40×25 mm' }, w: 40, h: 25, name_lines: 1, barH: 9, font: 7 },
  {
    id: 'std',
    name: { ar: 'قياسي 50×30 ملم', en: 'Standard 50×30 mm' },
    w: 50,
    h: 30,
    name_lines: 2,
    barH: 11,
    font: 8,
  },
  { id: 'wide', name: { ar: 'عريض 58×40 ملم', en: 'Wide 58×40 mm' }, w: 58, h: 40, name_lines: 2, barH: 16, font: 9 },
  {
    id: 'big',
    name: { ar: 'كبير 100×50 ملم', en: 'Large 100×50 mm' },
    w: 100,
    h: 50,
    name_lines: 2,
    barH: 20,
    font: 12,
  },
] as const
export type LabelTemplate = (typeof LABEL_TEMPLATES)[number]

export const DEFAULT_LABEL_TEMPLATE = 'std'
/**
 * An unknown id gets the entry at index 1, which is 'std' like the default; reordering the
 * templates would change that fallback.
 */
export const labelTemplate = (id: string): LabelTemplate =>
  LABEL_TEMPLATES.find(template => template.id === id) ?? LABEL_TEMPLATES[1]

export const MAX_LABELS_PER_JOB = 5000

type LabelItem = Pick<InventoryItem, 'code' | 'name' | 'barcode' | 'sale_price'>

export interface LabelLine {
  item: LabelItem
  /** How many; a text while it is typed. */
  qty: number | string
}

type LabelError = 'empty' | 'toomany' | `qty:${string}` | `nobarcode:${string}`

/**
 * A negative count adds nothing instead of making room for others: 5001 and -1 still total 5001.
 */
export const labelJobTotal = (lines: readonly LabelLine[]): number =>
  lines.reduce((total, { qty }) => total + Math.max(0, num(qty)), 0)

/** What keeps labels from being printed. `allowGenerate`: items without a barcode will get one. */
export function validateLabelJob(lines: readonly LabelLine[], { allowGenerate = false } = {}): LabelError[] {
  const errors: LabelError[] = lines.length === 0 ? ['empty'] : []
  for (const { item, qty } of lines) {
    // An empty text converts to 0, which is whole, so the second test is what refuses it; 2.5
    // fails the first. The code in the error tells which item is meant.
    if (!Number.isInteger(Number(qty)) || num(qty) < 1) errors.push(`qty:${item.code ?? ''}`)
    if (!allowGenerate && !barcodeFormat(item.barcode)) errors.push(`nobarcode:${item.code ?? ''}`)
  }
  // The limit holds for the whole job, so lines of 3000 and 2001 fail together though each would
  // pass alone.
  if (labelJobTotal(lines) > MAX_LABELS_PER_JOB) errors.push('toomany')
  return errors
}

export interface LabelLook {
  showPrice?: boolean
  showCode?: boolean
  business?: string
}

/** One label, for `labelSheetHtml`. It stands on a shelf, so it says what is paid at the till. */
export function labelHtml(item: LabelItem, barcode: string, { showPrice, showCode, business }: LabelLook): string {
  // The stored price is before VAT: 1234.5 is printed as 1419.68. A price of zero leaves the line
  // out, even with showPrice.
  const price = priceWithVat(item.sale_price)
  // Texts are escaped, but the barcode goes in as it is, so it must be markup like that of
  // barcodeSvg and not the item's barcode text.
  return [
    `<div class="l"><div class="b" dir="auto">${escapeHtmlText(business)}</div>`,
    `<div class="n" dir="auto">${escapeHtmlText(item.name)}</div>`,
    showCode ? `<div class="c" dir="ltr">${escapeHtmlText(item.code)}</div>` : '',
    `<div class="g" dir="ltr">${barcode}</div>`,
    showPrice && price > 0 ? `<div class="p">${price.toFixed(2)}</div>` : '',
    '</div>',
  ].join('')
}

/**
 * Sizes follow from the template. With 'std', font 8 gives the name lines of 12px and room for two
 * of them, 24px, and the barcode is 44mm wide, within the 46mm that the side padding leaves.
 */
const css = ({ w, h, name_lines, barH, font }: LabelTemplate) => `
@page { size: ${w}mm ${h}mm; margin: 0; }
* { box-sizing: border-box; }
body { margin: 0; color: #000; font-family: Tahoma, Arial, sans-serif; }
.l { width: ${w}mm; height: ${h}mm; padding: 1.2mm 2mm; overflow: hidden; break-after: page; text-align: center;
  display: flex; flex-direction: column; align-items: center; justify-content: center; }
.l > * { flex: none; max-width: 100%; }
.b { color: #333; font-size: ${font - 2}px; }
.n { max-height: ${name_lines * (font + 4)}px; overflow: hidden; font-size: ${font + 1}px; font-weight: 700; line-height: ${font + 4}px;
  display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: ${name_lines}; }
.c { font-size: ${font - 1}px; }
.g svg { display: block; overflow: visible; width: ${w - 6}mm; height: ${barH}mm; }
.p { margin-top: 2px; font-size: ${font + 3}px; font-weight: 800; }
`

/** A page for each label, as large as the label itself. */
export const labelSheetHtml = (labels: string[], template: LabelTemplate, dir: 'rtl' | 'ltr' = 'rtl'): string =>
  `<!doctype html><html dir="${dir}"><head><meta charset="utf-8"><style>${css(template)}</style></head><body>${labels.join('')}</body></html>`
