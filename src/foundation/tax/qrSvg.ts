import { create } from 'qrcode'

/** Part of the quiet zone that scanners need; the white paper around the code is the rest. */
const BORDER = 2

/** The markup of a QR code, some pixels wide. Everything that prints or shows one draws it here. */
export function qrSvg(value: string, size: number): string {
  // A receipt's code is small: larger modules help its readers more than error correction does.
  const { modules } = create(value, { errorCorrectionLevel: 'L' })
  const rows = Array.from({ length: modules.size }, (_, y) => {
    const row = [...modules.data.subarray(y * modules.size, (y + 1) * modules.size)].join('')
    return [...row.matchAll(/1+/g)]
      .map(({ 0: run, index }) => `M${index} ${y}h${run.length}v1h-${run.length}z`)
      .join('')
  })
  const box = `${-BORDER} ${-BORDER} ${modules.size + 2 * BORDER} ${modules.size + 2 * BORDER}`
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="${box}" role="img" `,
    `aria-label="QR" shape-rendering="crispEdges"><rect x="${-BORDER}" y="${-BORDER}" width="100%" height="100%" fill="#fff"/>`,
    `<path d="${rows.join('')}"/></svg>`,
  ].join('')
}
