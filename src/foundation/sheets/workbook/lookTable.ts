import type { Line, Look } from './sheet'
import { XML_HEAD, xmlText } from './xml'

/** Texts that are numbered in the order in which they first came. */
function numbered(...first: string[]) {
  const numbers = new Map(first.map((xml, position) => [xml, position]))
  return {
    numberOf(xml: string): number {
      const known = numbers.get(xml)
      if (known !== undefined) return known
      numbers.set(xml, numbers.size)
      return numbers.size - 1
    },
    list: (tag: string) => `<${tag} count="${numbers.size}">${[...numbers.keys()].join('')}</${tag}>`,
  }
}

const colour = (argb: string | undefined) => (argb ? `<color rgb="${argb}"/>` : '')

function fontXml({ size = 11, colour: argb, ...font }: NonNullable<Look['font']>): string {
  const marks = [font.bold && '<b/>', font.italic && '<i/>', font.strike && '<strike/>', font.underline && '<u/>']
  const shape = `<sz val="${size}"/>${colour(argb)}<name val="Calibri"/><family val="2"/>`
  return `<font>${marks.filter(Boolean).join('')}${shape}</font>`
}

const fillXml = (argb: string) =>
  `<fill><patternFill patternType="solid"><fgColor rgb="${argb}"/><bgColor indexed="64"/></patternFill></fill>`

function bordersXml(borders: NonNullable<Look['borders']>): string {
  const side = (name: string, line?: Line) =>
    line ? `<${name} style="${line.style}">${colour(line.colour)}</${name}>` : `<${name}/>`
  const sides = (['left', 'right', 'top', 'bottom'] as const).map(name => side(name, borders[name]))
  return `<border>${sides.join('')}<diagonal/></border>`
}

function alignmentXml({ horizontal, vertical, wrap, direction }: Look): string {
  const attributes = [
    horizontal && `horizontal="${horizontal}"`,
    vertical && `vertical="${vertical === 'middle' ? 'center' : vertical}"`,
    wrap && 'wrapText="1"',
    direction && `readingOrder="${direction === 'ltr' ? 1 : 2}"`,
  ].filter(Boolean)
  return attributes.length ? `<alignment ${attributes.join(' ')}/>` : ''
}

// Those below are the programs' own.
const FIRST_FORMAT = 164

export interface LookTable {
  numberOf: (look: Look | undefined) => number
  /** The part of the workbook that holds all looks. */
  xml: () => string
}

/** Numbers looks; those that are alike get the same number. */
export function lookTable(): LookTable {
  const fonts = numbered(fontXml({}))
  const fills = numbered(
    '<fill><patternFill patternType="none"/></fill>',
    '<fill><patternFill patternType="gray125"/></fill>',
  )
  const borders = numbered(bordersXml({}))
  const formats = new Map<string, number>()
  const plain = '<xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>'
  const looks = numbered(plain)
  const known = new WeakMap<Look, number>()

  function formatNumber(format = ''): number {
    if (!format) return 0
    const number = formats.get(format) ?? FIRST_FORMAT + formats.size
    formats.set(format, number)
    return number
  }

  function lookXml(look: Look): string {
    const ids = [
      `numFmtId="${formatNumber(look.format)}"`,
      `fontId="${look.font ? fonts.numberOf(fontXml(look.font)) : 0}"`,
      `fillId="${look.fill ? fills.numberOf(fillXml(look.fill)) : 0}"`,
      `borderId="${look.borders ? borders.numberOf(bordersXml(look.borders)) : 0}" xfId="0"`,
    ]
    const alignment = alignmentXml(look)
    const applied = [
      look.format && 'applyNumberFormat="1"',
      look.font && 'applyFont="1"',
      look.fill && 'applyFill="1"',
      look.borders && 'applyBorder="1"',
      alignment && 'applyAlignment="1"',
    ].filter(Boolean)
    if (applied.length === 0) return plain
    const start = `<xf ${[...ids, ...applied].join(' ')}`
    return alignment ? `${start}>${alignment}</xf>` : `${start}/>`
  }

  return {
    numberOf(look) {
      if (!look) return 0
      let number = known.get(look)
      if (number === undefined) {
        number = looks.numberOf(lookXml(look))
        known.set(look, number)
      }
      return number
    },
    xml() {
      const codes = [...formats].map(([code, id]) => `<numFmt numFmtId="${id}" formatCode="${xmlText(code)}"/>`)
      return [
        `${XML_HEAD}<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">`,
        codes.length ? `<numFmts count="${codes.length}">${codes.join('')}</numFmts>` : '',
        fonts.list('fonts'),
        fills.list('fills'),
        borders.list('borders'),
        '<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>',
        looks.list('cellXfs'),
        '<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>',
      ].join('')
    },
  }
}
