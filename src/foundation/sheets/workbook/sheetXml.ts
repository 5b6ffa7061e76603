import type { Sheet, SheetPage } from './sheet'
import { XML_HEAD, xmlText } from './xml'

const MARGINS = { left: 0.7, right: 0.7, top: 0.75, bottom: 0.75, header: 0.3, footer: 0.3 }
const A4 = 9

function viewXml({ rightToLeft, gridLines, frozenRows }: Sheet, isFirst: boolean): string {
  const attributes = [
    gridLines === false && 'showGridLines="0"',
    rightToLeft && 'rightToLeft="1"',
    isFirst && 'tabSelected="1"',
    'workbookViewId="0"',
  ]
  const below = frozenRows && `A${frozenRows + 1}`
  const pane = below
    ? `<pane ySplit="${frozenRows}" topLeftCell="${below}" activePane="bottomLeft" state="frozen"/>` +
      `<selection pane="bottomLeft" activeCell="${below}" sqref="${below}"/>`
    : ''
  return `<sheetViews><sheetView ${attributes.filter(Boolean).join(' ')}>${pane}</sheetView></sheetViews>`
}

/** A sheet up to its first row. Spreadsheet programs insist on the order of all parts. */
export function sheetStart(sheet: Sheet, isFirst: boolean): string {
  const columns = sheet.widths.map((width, position) => {
    const column = position + 1
    return `<col min="${column}" max="${column}" width="${width}" customWidth="1"/>`
  })
  return [
    `${XML_HEAD}<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"`,
    ' xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">',
    `<sheetPr>${sheet.tab ? `<tabColor rgb="${sheet.tab}"/>` : ''}<pageSetUpPr fitToPage="1"/></sheetPr>`,
    viewXml(sheet, isFirst),
    '<sheetFormatPr defaultRowHeight="15"/>',
    columns.length ? `<cols>${columns.join('')}</cols>` : '',
    '<sheetData>',
  ].join('')
}

// Excel opens no sheet with a longer one.
const LONGEST_HEADER = 255

function pageXml({ landscape, margins = MARGINS, header, footer }: SheetPage): string {
  const distances = Object.entries({ ...MARGINS, ...margins }).map(([side, inches]) => `${side}="${inches}"`)
  const texts = [
    header && `<oddHeader>${xmlText(header.slice(0, LONGEST_HEADER))}</oddHeader>`,
    footer && `<oddFooter>${xmlText(footer.slice(0, LONGEST_HEADER))}</oddFooter>`,
  ].filter(Boolean)
  return [
    `<pageMargins ${distances.join(' ')}/>`,
    `<pageSetup paperSize="${A4}" fitToHeight="0" orientation="${landscape ? 'landscape' : 'portrait'}"/>`,
    texts.length ? `<headerFooter>${texts.join('')}</headerFooter>` : '',
  ].join('')
}

/** A sheet after its last row. */
export function sheetEnd(sheet: Sheet, mergedCells: string[], hasImage: boolean): string {
  const ranges = mergedCells.map(range => `<mergeCell ref="${range}"/>`)
  return [
    '</sheetData>',
    sheet.filter ? `<autoFilter ref="${sheet.filter}"/>` : '',
    ranges.length ? `<mergeCells count="${ranges.length}">${ranges.join('')}</mergeCells>` : '',
    pageXml(sheet.page ?? {}),
    hasImage ? '<drawing r:id="rId1"/>' : '',
    '</worksheet>',
  ].join('')
}
