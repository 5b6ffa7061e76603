import { quotedSheet } from './names'
import type { Sheet, SheetImage, WorkbookOptions } from './sheet'
import { XML_HEAD, xmlText } from './xml'

/** The files of a workbook beside its sheets and looks: how they hang together, and who wrote it. */

const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006'
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006'
const SPREADSHEET = 'application/vnd.openxmlformats-officedocument.spreadsheetml'

type Relation = [type: string, target: string]

function relations(list: Relation[]): string {
  const parts = list.map(([type, target], position) => {
    return `<Relationship Id="rId${position + 1}" Type="${type}" Target="${target}"/>`
  })
  return `${XML_HEAD}<Relationships xmlns="${PACKAGE}/relationships">${parts.join('')}</Relationships>`
}

export interface Picture {
  kind: 'png' | 'jpeg'
  bytes: Uint8Array<ArrayBuffer>
}

/** The picture in a data URL, if spreadsheet programs can show it. */
export function pictureOf(source: string): Picture | null {
  const [, encoded] = /^data:image\/[\w+.-]+;base64,([a-z\d+/=\s]+)$/i.exec(source) ?? []
  if (!encoded) return null
  let content: string
  try {
    content = atob(encoded)
  } catch {
    return null
  }
  // What it is called doesn't count.
  const kind = content.startsWith('\x89PNG') ? 'png' : content.startsWith('\xff\xd8\xff') ? 'jpeg' : null
  return kind && { kind, bytes: Uint8Array.from(content, character => character.charCodeAt(0)) }
}

const UNITS_PER_PIXEL = 9525

function drawing({ left, top, width, height }: SheetImage): string {
  const [x, y, cx, cy] = [left, top, width, height].map(pixels => Math.round(pixels * UNITS_PER_PIXEL))
  const main = 'http://schemas.openxmlformats.org/drawingml/2006'
  return [
    `${XML_HEAD}<xdr:wsDr xmlns:xdr="${main}/spreadsheetDrawing" xmlns:a="${main}/main"><xdr:oneCellAnchor>`,
    `<xdr:from><xdr:col>0</xdr:col><xdr:colOff>${x}</xdr:colOff><xdr:row>0</xdr:row><xdr:rowOff>${y}</xdr:rowOff></xdr:from>`,
    `<xdr:ext cx="${cx}" cy="${cy}"/><xdr:pic><xdr:nvPicPr><xdr:cNvPr id="2" name="Logo"/>`,
    '<xdr:cNvPicPr><a:picLocks noChangeAspect="1"/></xdr:cNvPicPr></xdr:nvPicPr>',
    `<xdr:blipFill><a:blip xmlns:r="${OFFICE}/relationships" r:embed="rId1"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill>`,
    `<xdr:spPr><a:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm>`,
    '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr></xdr:pic><xdr:clientData/></xdr:oneCellAnchor></xdr:wsDr>',
  ].join('')
}

function workbook(sheets: Sheet[]): string {
  const tabs = sheets.map(({ name }, position) => {
    return `<sheet name="${xmlText(name)}" sheetId="${position + 1}" r:id="rId${position + 1}"/>`
  })
  const names = sheets.flatMap(({ name, filter, page }, position) => {
    const sheet = xmlText(quotedSheet(name))
    const fixed = filter?.replace(/([A-Z]+)(\d+)/g, '$$$1$$$2')
    const row = page?.titleRow
    return [
      fixed &&
        `<definedName name="_xlnm._FilterDatabase" localSheetId="${position}" hidden="1">${sheet}!${fixed}</definedName>`,
      row && `<definedName name="_xlnm.Print_Titles" localSheetId="${position}">${sheet}!$${row}:$${row}</definedName>`,
    ].filter(Boolean)
  })
  return [
    `${XML_HEAD}<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="${OFFICE}/relationships">`,
    '<bookViews><workbookView xWindow="0" yWindow="0" windowWidth="20000" windowHeight="12000" firstSheet="0" activeTab="0"/></bookViews>',
    `<sheets>${tabs.join('')}</sheets>`,
    names.length ? `<definedNames>${names.join('')}</definedNames>` : '',
    '</workbook>',
  ].join('')
}

function contentTypes(sheets: Sheet[], pictures: (Picture | null | undefined)[]): string {
  const types: [part: string, type: string][] = [
    ['/xl/workbook.xml', `${SPREADSHEET}.sheet.main+xml`],
    ['/xl/styles.xml', `${SPREADSHEET}.styles+xml`],
    ['/docProps/core.xml', 'application/vnd.openxmlformats-package.core-properties+xml'],
    ['/docProps/app.xml', 'application/vnd.openxmlformats-officedocument.extended-properties+xml'],
  ]
  sheets.forEach((_, position) => {
    types.push([`/xl/worksheets/sheet${position + 1}.xml`, `${SPREADSHEET}.worksheet+xml`])
    if (!pictures[position]) return
    types.push([`/xl/drawings/drawing${position + 1}.xml`, 'application/vnd.openxmlformats-officedocument.drawing+xml'])
  })
  return [
    `${XML_HEAD}<Types xmlns="${PACKAGE}/content-types">`,
    '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>',
    '<Default Extension="xml" ContentType="application/xml"/>',
    '<Default Extension="png" ContentType="image/png"/><Default Extension="jpeg" ContentType="image/jpeg"/>',
    ...types.map(([part, type]) => `<Override PartName="${part}" ContentType="${type}"/>`),
    '</Types>',
  ].join('')
}

function properties({ title = '', company = '', creator = 'NAVO ERP' }: WorkbookOptions): Record<string, string> {
  const now = `${new Date().toISOString().slice(0, 19)}Z`
  const moment = (name: string) => `<dcterms:${name} xsi:type="dcterms:W3CDTF">${now}</dcterms:${name}>`
  return {
    'docProps/core.xml': [
      `${XML_HEAD}<cp:coreProperties xmlns:cp="${PACKAGE}/metadata/core-properties"`,
      ' xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/"',
      ' xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">',
      `<dc:title>${xmlText(title)}</dc:title><dc:creator>${xmlText(creator)}</dc:creator>`,
      `${moment('created')}${moment('modified')}</cp:coreProperties>`,
    ].join(''),
    'docProps/app.xml':
      `${XML_HEAD}<Properties xmlns="${OFFICE}/extended-properties">` +
      `<Application>NAVO ERP</Application><Company>${xmlText(company)}</Company></Properties>`,
  }
}

/** All files but the sheets and their looks, by name; `pictures` are those of the sheets. */
export function workbookFiles(
  sheets: Sheet[],
  pictures: (Picture | null | undefined)[],
  options: WorkbookOptions,
): Record<string, string | Uint8Array<ArrayBuffer>> {
  const files: Record<string, string | Uint8Array<ArrayBuffer>> = {
    '[Content_Types].xml': contentTypes(sheets, pictures),
    '_rels/.rels': relations([
      [`${OFFICE}/relationships/officeDocument`, 'xl/workbook.xml'],
      [`${PACKAGE}/relationships/metadata/core-properties`, 'docProps/core.xml'],
      [`${OFFICE}/relationships/extended-properties`, 'docProps/app.xml'],
    ]),
    ...properties(options),
    'xl/workbook.xml': workbook(sheets),
    'xl/_rels/workbook.xml.rels': relations([
      ...sheets.map((_, at): Relation => [`${OFFICE}/relationships/worksheet`, `worksheets/sheet${at + 1}.xml`]),
      [`${OFFICE}/relationships/styles`, 'styles.xml'],
    ]),
  }
  sheets.forEach(({ image }, position) => {
    const picture = pictures[position]
    if (!image || !picture) return
    const number = position + 1
    const file = `image${number}.${picture.kind}`
    files[`xl/worksheets/_rels/sheet${number}.xml.rels`] = relations([
      [`${OFFICE}/relationships/drawing`, `../drawings/drawing${number}.xml`],
    ])
    files[`xl/drawings/drawing${number}.xml`] = drawing(image)
    files[`xl/drawings/_rels/drawing${number}.xml.rels`] = relations([
      [`${OFFICE}/relationships/image`, `../media/${file}`],
    ])
    files[`xl/media/${file}`] = picture.bytes
  })
  return files
}
