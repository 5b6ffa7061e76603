/*
 * Builds a greeting card as one SVG text. The kind picks a layout, which draws the ground and says
 * where each text stands and how much room it has. SVG doesn't wrap or shrink text by itself, so
 * widths are estimated letter by letter, and sizes and line breaks are worked out before the
 * markup is joined. Texts of the data are escaped at the last step, when their lines are written.
 */
import type { Milestone } from '../../foundation/backend/schema'
import type { Lang } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { CARD_MOTIFS, CARD_PATTERNS } from './cardDrawings'
import { CARD_KINDS, type OccasionCardKind } from './cardKinds'

export type CardData = Partial<NonNullable<Milestone['template_data']>>

/**
 * Needs an entry for each mark that the expression below looks for, otherwise 'undefined' would be
 * written.
 */
const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&apos;' }

/** No text can break the picture that it stands in. */
export const escapeSvgText = (text: string): string =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: XML takes none of these
  text.replace(/[&<>"']/g, mark => ENTITIES[mark]).replace(/[\0-\x08\x0b\x0c\x0e-\x1f]/g, '')

/** Breaks a message into the lines that a card has room for. */
export function wrapCardText(text: string, width = 46, most = 3): string[] {
  // Words are added to the last line as long as it stays within `width`. A longer word gets a line
  // of its own and is not broken; it is drawn smaller later.
  const lines: string[] = []
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const last = lines.at(-1)
    if (last !== undefined && `${last} ${word}`.length <= width) lines[lines.length - 1] = `${last} ${word}`
    else lines.push(word)
  }
  // The mark of omission comes on top of `width`, so a full line of 46 grows to 47 characters. The
  // size is fitted afterwards, with the mark counted in.
  return lines.length > most ? [...lines.slice(0, most - 1), `${lines[most - 1]}…`] : lines
}

/** How wide the letters are, for a type of size 1. Rather too much than too little: nothing may run off the card. */
const WIDTHS: [RegExp, number][] = [
  [/[\u064b-\u065f\u0670\u2066-\u2069]/, 0],
  [/[\s.,:;!|'’\-()[\]ijlIاأإآرز]/, 0.33],
  [/[frt]/, 0.42],
  [/[بتثنيىئلك]/, 0.42],
  [/[mwMWسشصض@%—]/, 0.95],
  [/[A-Z]/, 0.7],
  [/[\u0620-\u064a]/, 0.54],
]
/**
 * For what no class above names, such as digits and most small Latin letters.
 */
const OTHERS = 0.61
/** At the end of a word these reach out. */
const ARABIC_END = /[بتثفقكلنيىسشصض](?=\s|$)/g

/**
 * The first class that matches decides, so narrow and wide letters must stand before the general
 * ranges that contain them too. The result is multiplied by the type size: 'Mr' is 0.95 + 0.42 =
 * 1.37, thus 27.4 wide at size 20.
 */
export function textWidth(text: string): number {
  const letters = [...text].reduce((sum, one) => sum + (WIDTHS.find(([kind]) => kind.test(one))?.[1] ?? OTHERS), 0)
  return letters + 0.45 * (text.match(ARABIC_END)?.length ?? 0)
}

/**
 * `x` is the middle of the words, as the whole picture anchors text there, and `y` is their
 * baseline. `size` is the wanted size, which long text may not reach.
 */
interface Place {
  x: number
  y: number
  size: number
  colour: string
  opacity?: number
}

interface Layout {
  /** How wide the words can be. */
  room: number
  /** All that lies under the words, the picture included. */
  ground: (
    kind: OccasionCardKind,
    gradient: string,
    motif: (x: number, y: number, scale: number) => string,
    lang: Lang,
  ) => string
  /**
   * Heading and name are functions because their colour can depend on the kind; the other places
   * are fixed.
   */
  heading: (kind: OccasionCardKind) => Place
  /**
   * Where it is missing, the heading has the same room as the other words.
   */
  headingRoom?: number
  name: (kind: OccasionCardKind) => Place
  position: Place
  message: Place
  date: Place
}

const WHITE = '#FFFFFF'
const INK = '#1E1478'
const GREY = '#475569'
const PALE = '#64748B'

const rule = (from: number, to: number, y: number, colour: string, width: number): string =>
  `<path d="M${from} ${y}H${to}" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"/>`

/**
 * Coordinates are those of the 640 by 400 picture. Room and x belong together: 560 around 320
 * reaches from 40 to 600. Whoever moves one must check the other.
 */
const LAYOUTS: Record<OccasionCardKind['layout'], Layout> = {
  full: {
    room: 560,
    ground: ({ pattern, accent }, gradient, motif) =>
      `<rect width="640" height="400" rx="26" fill="${gradient}"/>${CARD_PATTERNS[pattern]()}` +
      `<rect x="12" y="12" width="616" height="376" rx="20" fill="none" stroke="${accent}" stroke-width="2" opacity="0.75"/>` +
      motif(320, 84, 1.2),
    heading: ({ accent }) => ({ x: 320, y: 186, size: 32, colour: accent }),
    name: () => ({ x: 320, y: 236, size: 38, colour: WHITE }),
    position: { x: 320, y: 264, size: 18, colour: WHITE, opacity: 0.85 },
    message: { x: 320, y: 300, size: 17, colour: WHITE },
    date: { x: 320, y: 374, size: 14, colour: WHITE, opacity: 0.75 },
  },
  frame: {
    room: 540,
    // The gradient is left aside for `paper`, which a kind with this layout must therefore bring,
    // although its type leaves it optional.
    ground: ({ paper, accent, c1 }, _, motif) =>
      `<rect width="640" height="400" rx="14" fill="${paper}"/>` +
      `<rect x="14" y="14" width="612" height="372" rx="8" fill="none" stroke="${accent}" stroke-width="4"/>` +
      `<rect x="24" y="24" width="592" height="352" rx="4" fill="none" stroke="${c1}" stroke-width="1.5"/>` +
      [34, 606].flatMap(x => [34, 366].map(y => `<circle cx="${x}" cy="${y}" r="6" fill="${accent}"/>`)).join('') +
      motif(320, 66, 0.85) +
      rule(210, 430, 170, accent, 2),
    heading: ({ c1 }) => ({ x: 320, y: 158, size: 30, colour: c1 }),
    name: () => ({ x: 320, y: 214, size: 38, colour: INK }),
    position: { x: 320, y: 244, size: 19, colour: GREY },
    message: { x: 320, y: 280, size: 18, colour: INK },
    date: { x: 320, y: 358, size: 14, colour: PALE },
  },
  split: {
    room: 376,
    // The coloured side is drawn twice with the same path: once filled, once as the clip that
    // keeps the pattern within its curved edge. A change to one must be made to both.
    ground: ({ pattern, c2 }, gradient, motif) =>
      `<rect x="1.500" y="1.500" width="637" height="397" rx="26" fill="${WHITE}" stroke="${c2}" stroke-width="3" stroke-opacity="0.5"/>` +
      `<path d="M0 26Q0 0 26 0H230Q190 200 230 400H26Q0 400 0 374Z" fill="${gradient}"/>` +
      `<clipPath id="side"><path d="M0 26Q0 0 26 0H230Q190 200 230 400H26Q0 400 0 374Z"/></clipPath>` +
      `<g clip-path="url(#side)">${CARD_PATTERNS[pattern]()}</g>` +
      motif(104, 160, 1.45) +
      rule(356, 516, 202, c2, 2.5),
    // Stands on the coloured side: 180 around 112 reaches from 22 to 202, while the curved edge
    // comes in to 210 at its narrowest.
    heading: ({ accent }) => ({ x: 112, y: 288, size: 25, colour: accent }),
    headingRoom: 180,
    // 376 around 436 reaches from 248 to 624, to the right of the coloured side, which ends at
    // 230.
    name: ({ c1 }) => ({ x: 436, y: 150, size: 36, colour: c1 }),
    position: { x: 436, y: 184, size: 18, colour: GREY },
    message: { x: 436, y: 244, size: 18, colour: INK },
    date: { x: 436, y: 372, size: 14, colour: PALE },
  },
  panel: {
    room: 560,
    // The motif changes sides with the language: 92 from the left for Arabic, 92 from the right
    // (548) otherwise.
    ground: ({ pattern, accent, c1, c2 }, gradient, motif, lang) =>
      `<rect width="640" height="400" rx="26" fill="#FAF9FF"/>` +
      `<path d="M0 150V26Q0 0 26 0H614Q640 0 640 26V150Z" fill="${gradient}"/>` +
      `<clipPath id="band"><path d="M0 150V26Q0 0 26 0H614Q640 0 640 26V150Z"/></clipPath>` +
      `<g clip-path="url(#band)">${CARD_PATTERNS[pattern]()}</g>` +
      motif(lang === 'ar' ? 92 : 548, 78, 1) +
      rule(240, 400, 104, accent, 3) +
      `<clipPath id="card"><rect width="640" height="400" rx="26"/></clipPath><g clip-path="url(#card)">` +
      `<circle cx="596" cy="360" r="56" fill="${c2}" opacity="0.12"/>` +
      `<circle cx="44" cy="350" r="34" fill="${c1}" opacity="0.1"/></g>`,
    // With 320 of room the heading stays between 160 and 480 and leaves the ends of the band to
    // the motif.
    heading: () => ({ x: 320, y: 84, size: 36, colour: WHITE }),
    headingRoom: 320,
    name: () => ({ x: 320, y: 204, size: 40, colour: INK }),
    position: { x: 320, y: 238, size: 20, colour: GREY },
    message: { x: 320, y: 282, size: 19, colour: INK },
    date: { x: 320, y: 378, size: 15, colour: PALE },
  },
}

const BOLD = 'font-weight="800"'

function textAt({ x, y, size, colour, opacity = 1 }: Place, lines: string[], apartBy: number, look = ''): string {
  // Each line gets its own x and y, as SVG text has no line breaks. Escaping comes last, on the
  // finished line. `look` goes in unescaped, so it must stay a fixed attribute.
  const spans = lines.map((line, at) => `<tspan x="${x}" y="${y + at * apartBy}">${escapeSvgText(apart(line))}</tspan>`)
  return `<text font-size="${size}" fill="${colour}" opacity="${opacity}" ${look}>${spans.join('')}</text>`
}

/** The largest size, up to the wanted one, at which all lines have room. */
const fitted = (lines: string[], size: number, room: number): number =>
  Math.floor(10 * Math.min(size, room / Math.max(1, ...lines.map(textWidth)))) / 10

/** The words before and after the blank that is nearest to the middle. */
function halves(text: string): string[] {
  const words = text.split(' ')
  // One cut for each blank. The cut whose longer half is narrowest wins, and the first of equals:
  // 'aa bb cc' becomes 'aa' and 'bb cc'. Text without a blank comes back as a single line.
  const cuts = words.slice(1).map((_, at) => [words.slice(0, at + 1).join(' '), words.slice(at + 1).join(' ')])
  const longest = (lines: string[]) => Math.max(...lines.map(textWidth))
  return cuts.reduce((best, cut) => (longest(cut) < longest(best) ? cut : best), [text])
}

/** What is too long for its place is drawn smaller, and on two lines where that lets it stay larger. */
function fittedText(text: string, place: Place, room: number, look = ''): string {
  // Sizes are rounded down to a tenth so that the line stays within its room, and a width below 1
  // counts as 1, so empty text divides by no zero.
  const size = fitted([text], place.size, room)
  const lines = halves(text)
  // Two lines are held to 0.58 of the wanted size to fit the height of one. Two words of 20 'a' as
  // a name on a panel card: one line is 24.73 wide and gets 560 / 24.73 = 22.6, two lines get 40 *
  // 0.58 = 23.2 and win.
  const smaller = fitted(lines, place.size * 0.58, room)
  if (lines.length === 1 || smaller <= size) return textAt({ ...place, size }, [text || '\u00a0'], 0, look)
  const height = smaller * 1.15
  // The pair is raised around the single baseline: at size 23.2 and y 204 the lines stand near 182
  // and 209.
  return textAt({ ...place, y: place.y - height + smaller * 0.2, size: smaller }, lines, height, look)
}

/** A short message is larger, and stands in the middle of the room for a long one. */
function messageText(lines: string[], place: Place, room: number): string {
  if (lines.length === 0) return ''
  // A lone line may be a quarter larger. On a panel card it gets at most 23.7 instead of 19 and
  // moves from 282 down to 296; two lines move by 7 and three stay.
  const size = fitted(lines, place.size * (lines.length > 1 ? 1 : 1.25), room)
  return textAt({ ...place, y: place.y + 7 * (3 - lines.length), size, opacity: 0.9 }, lines, 26)
}

/** A greeting card as a picture of 640 by 400. `fonts` brings its typeface along, which a picture can't take from the page. */
export function renderOccasionCard(key: string, data: CardData, lang: Lang, fonts = ''): string {
  // `hasOwn` keeps inherited names such as 'toString' from passing as kinds. The id also names the
  // gradient, so that cards of different kinds in one page don't take each other's colours.
  const id = Object.hasOwn(CARD_KINDS, key) ? key : 'general'
  const kind: OccasionCardKind = CARD_KINDS[id as keyof typeof CARD_KINDS]
  const { room, ground, heading, headingRoom = room, name, position, message, date } = LAYOUTS[kind.layout]

  const motif = (x: number, y: number, scale: number) =>
    `<g transform="translate(${x} ${y}) scale(${scale})">${CARD_MOTIFS[kind.motif](kind.c1, kind.accent)}</g>`

  // Dropping the missing part first leaves no dash without a neighbour. Texts are cut before they
  // are fitted: this one at 80 characters, the name at 60, and the date at 10, which leaves the
  // day of '2026-05-01T00:00'.
  const positionText = [data.position, data.department].filter(Boolean).join(' — ').slice(0, 80)
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 400" width="640" height="400" ` +
    `direction="${lang === 'ar' ? 'rtl' : 'ltr'}" text-anchor="middle" ` +
    `font-family="'IBM Plex Sans Arabic', 'Segoe UI', Tahoma, Arial, sans-serif">` +
    `<defs>${fonts && `<style>${fonts}</style>`}` +
    `<linearGradient id="h_${id}" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${kind.c1}"/>` +
    `<stop offset="1" stop-color="${kind.c2}"/></linearGradient></defs>` +
    ground(kind, `url(#h_${id})`, motif, lang) +
    fittedText(kind[lang], heading(kind), headingRoom, BOLD) +
    fittedText((data.name ?? '').trim().slice(0, 60), name(kind), room, BOLD) +
    fittedText(positionText, position, room) +
    messageText(wrapCardText(data.message ?? ''), message, room) +
    fittedText((data.date ?? '').slice(0, 10), date, room) +
    '</svg>'
  )
}

/**
 * The encoding is needed: a bare '#', as in the colours, would end the data of the address.
 */
export const svgDataUrl = (svg: string): string => `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`
