import JsBarcode from 'jsbarcode'
import { THEME } from '../../foundation/kit/theme'
import { escapeHtmlText, safeImageSrc } from '../../foundation/text/html'

/** The drawing in units of a tenth of a millimetre: a card of the size of a bank card, upright. */
export const BADGE_SIZE = { width: 540, height: 856 }

const FONTS = "'Segoe UI', Tahoma, Arial, sans-serif"
const INK = '#0B2E4F'

export interface BadgeInput {
  company: string
  logo?: string | null
  name: string
  title: string
  code: string
  photo?: string | null
  /** With a size of its own, for an image; else as wide as its place. */
  fixedSize?: boolean
  /** What the barcode says: the code unless it is given, nothing for null. */
  barcode?: string | null
}

/** How wide a text is for its size: an average letter is a little wider than half its height, a capital more so. */
const widthOf = (text: string): number => text.length * (/[A-Z]/.test(text) && !/[a-z]/.test(text) ? 0.72 : 0.56)

/** The size at which a text has room in a width. */
export function fittedSize(text: string, start: number, width: number, minimum: number): number {
  const estimated = widthOf(text) * start
  return estimated > width ? Math.max(minimum, Math.floor((start * width) / estimated)) : start
}

/** A name on two lines, divided at the blank that is nearest to its middle. */
function twoLines(name: string): string[] {
  if (!name.includes(' ')) return [name]
  const blanks = [...name.matchAll(/ /g)].map(({ index }) => index)
  const middle = name.length / 2
  const at = blanks.reduce((best, blank) => (Math.abs(blank - middle) < Math.abs(best - middle) ? blank : best))
  return [name.slice(0, at), name.slice(at + 1)]
}

export function companyLines(company: string): string[] {
  const name = company.trim() || '—'
  return name.length <= 22 ? [name] : twoLines(name)
}

const NAME_WIDTH = 470
const SMALLEST_NAME = 22

/** An employee's name on one line, or on two where one would run off the card. */
export const nameLines = (name: string): string[] =>
  widthOf(name.trim()) * SMALLEST_NAME > NAME_WIDTH ? twoLines(name.trim()) : [name]

/** A barcode, and how it is moved and scaled to stand in the middle of the card. */
export function badgeBarcode(value: string, width: number, height: number) {
  const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  JsBarcode(drawing, value, {
    format: 'CODE128',
    width: 2,
    height: 40,
    displayValue: false,
    lineColor: INK,
    background: '#ffffff',
    margin: 0,
    marginLeft: 12,
    marginRight: 12,
  })
  const [drawnWidth, drawnHeight] = ['width', 'height'].map(side => Number.parseFloat(drawing.getAttribute(side) ?? ''))
  const sx = Math.min(width / drawnWidth, 2.4)
  return { markup: drawing.innerHTML, tx: (BADGE_SIZE.width - drawnWidth * sx) / 2, sx, sy: height / drawnHeight }
}

interface TextLook {
  y: number
  size: number
  fill: string
  weight?: number
}

const line = (text: string, { y, size, fill, weight = 700 }: TextLook) =>
  `<text x="270" y="${y}" font-family="${FONTS}" font-size="${size}" font-weight="${weight}" fill="${fill}" text-anchor="middle">${escapeHtmlText(text)}</text>`

const picture = (source: string, place: string, fit: 'meet' | 'slice') =>
  `<image href="${source}" xlink:href="${source}" ${place} preserveAspectRatio="xMidYMid ${fit}"/>`

const initial = (...names: string[]) => (names.map(name => name.trim()).find(Boolean) ?? '?').charAt(0).toUpperCase()

/** The identity card of an employee, as SVG. */
export function EmployeeBadge(input: BadgeInput): string {
  const { company, name, title, code, fixedSize = false, barcode = code } = input
  const { width, height } = BADGE_SIZE
  const logo = safeImageSrc(input.logo)
  const photo = safeImageSrc(input.photo)
  const lines = companyLines(company)
  const companySize = Math.min(...lines.map(text => fittedSize(text, 30, 460, 16)))
  const companyAt = lines.length > 1 ? [138, 170] : [156]
  const names = nameLines(name)
  const [nameStart, ...namesAt] = names.length > 1 ? [28, 626, 655] : [38, 648]
  const nameSize = Math.min(...names.map(text => fittedSize(text, nameStart, NAME_WIDTH, SMALLEST_NAME)))
  const box = 'x="120" y="198" width="300" height="400"'
  const bars = barcode ? badgeBarcode(barcode, 440, 70) : null

  return `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" data-testid="badge-svg" viewBox="0 0 ${width} ${height}" width="${fixedSize ? width : '100%'}" height="${fixedSize ? height : '100%'}" direction="ltr">
<defs>
<linearGradient id="badge-brand" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${THEME.azure}"/><stop offset="1" stop-color="${THEME.navy}"/></linearGradient>
<clipPath id="badge-card-shape"><rect width="${width}" height="${height}" rx="30"/></clipPath>
<clipPath id="badge-photo-shape"><rect ${box} rx="22"/></clipPath>
</defs>
<g clip-path="url(#badge-card-shape)">
<rect width="${width}" height="${height}" fill="#ffffff"/>
<rect width="${width}" height="180" fill="url(#badge-brand)"/>
<rect x="228" y="28" width="84" height="84" rx="18" fill="#ffffff"${logo ? '' : ' opacity="0.95"'}/>
${logo ? picture(logo, 'x="234" y="34" width="72" height="72"', 'meet') : line(initial(company, name), { y: 86, size: 46, fill: THEME.azure })}
${lines.map((text, at) => line(text, { y: companyAt[at], size: companySize, fill: '#ffffff' })).join('')}
${
  photo
    ? `<g clip-path="url(#badge-photo-shape)">${picture(photo, box, 'slice')}</g>`
    : `<rect ${box} rx="22" fill="url(#badge-brand)"/>${line(initial(name), { y: 430, size: 120, fill: '#ffffff' })}`
}
<rect ${box} rx="22" fill="none" stroke="#E2E8F0" stroke-width="2"/>
${names.map((text, at) => line(text, { y: namesAt[at], size: nameSize, fill: '#0F172A' })).join('')}
${line(title, { y: 688, size: fittedSize(title, 26, 470, 16), fill: THEME.azure, weight: 600 })}
<line x1="70" y1="710" x2="470" y2="710" stroke="#E2E8F0" stroke-width="2"/>
<text data-testid="badge-code" x="270" y="744" font-family="'Courier New', monospace" font-size="30" font-weight="700" letter-spacing="2" fill="${INK}" text-anchor="middle">${escapeHtmlText(code)}</text>
${bars ? `<g data-testid="badge-barcode" transform="translate(${bars.tx} 756) scale(${bars.sx} ${bars.sy})">${bars.markup}</g>` : ''}
</g>
<rect x="1" y="1" width="538" height="854" rx="29" fill="none" stroke="#CBD5E1" stroke-width="2"/>
</svg>`
}

/** Turns a card into an image. */
export async function badgeSvgToPng(svg: string, scale = 2): Promise<Blob> {
  const address = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml;charset=utf-8' }))
  try {
    const image = new Image()
    await new Promise((resolve, reject) => {
      image.onload = resolve
      image.onerror = () => reject(new Error('svg load failed'))
      image.src = address
    })
    const canvas = document.createElement('canvas')
    canvas.width = BADGE_SIZE.width * scale
    canvas.height = BADGE_SIZE.height * scale
    canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height)
    return await new Promise((resolve, reject) =>
      canvas.toBlob(png => (png ? resolve(png) : reject(new Error('svg load failed'))), 'image/png'),
    )
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** The card alone, on paper of its own size. */
export const BADGE_PRINT_CSS = `
@page { size: 54mm 85.6mm; margin: 0; }
@media print {
  html, body { width: 54mm !important; height: 85.6mm !important; margin: 0 !important; padding: 0 !important; overflow: hidden !important; background: #fff !important; }
  body :not(:has(.id-badge-print), .id-badge-print, .id-badge-print *) { display: none !important; }
  body :has(.id-badge-print) { background: none !important; box-shadow: none !important; }
  .id-badge-print { position: fixed !important; inset: 0 auto auto 0 !important; width: 54mm !important; height: 85.6mm !important; margin: 0 !important; padding: 0 !important; box-shadow: none !important; border-radius: 0 !important; break-inside: avoid; print-color-adjust: exact; -webkit-print-color-adjust: exact; }
}`
