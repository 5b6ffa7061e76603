/**
 * Builds the drawings of the greeting cards as strings of SVG elements, without the svg element
 * around them. Small helpers make one shape each, and two tables put them together: motifs are
 * drawn around the point 0,0 and have to be moved into place, while patterns use the coordinates
 * of the whole 640 by 400 ground. What comes later in a string is painted over what comes earlier,
 * so the order of the shapes matters. Nothing is random: scattered shapes get their places from
 * their index, so the same card looks the same each time.
 */
const WHITE = '#FFFFFF'
/**
 * Gives the indexes from zero: count(3) is [0, 1, 2].
 */
const count = (length: number): number[] => Array.from({ length }, (_, at) => at)

/**
 * Draws a five-pointed star from ten corners, 36 degrees apart, that lie in turn on the outer
 * radius and at 0.45 of it. With x and y at 0 and radius 10, the first corner is 0.0,-10.0 and the
 * second 2.6,-3.6.
 */
export function cardStar(x: number, y: number, radius: number, colour: string, opacity = 1): string {
  const points = count(10).map(k => {
    // The quarter turn taken off makes the first corner point straight up, since y grows downwards
    // in SVG.
    const angle = (k * Math.PI) / 5 - Math.PI / 2
    const reach = k % 2 ? radius * 0.45 : radius
    return `${(x + reach * Math.cos(angle)).toFixed(1)},${(y + reach * Math.sin(angle)).toFixed(1)}`
  })
  return `<polygon points="${points.join(' ')}" fill="${colour}" opacity="${opacity}"/>`
}

/**
 * The given point lies inside the heart, not at its tip. The tip is 10 units below it times the
 * scale: at y 4 and scale 2.6 it reaches 4 + 26 = 30.
 */
export const cardHeart = (x: number, y: number, scale: number, colour: string, opacity = 1): string =>
  `<path transform="translate(${x} ${y}) scale(${scale})" fill="${colour}" opacity="${opacity}" ` +
  'd="M0 10C-26-8-12-26 0-12C12-26 26-8 0 10Z"/>'

const disc = (x: number, y: number, radius: number, colour: string, opacity = 1): string =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${colour}" opacity="${opacity}"/>`
/**
 * Has no opacity of its own; that, a stroke or a transform goes in as ready-made attributes
 * through the last parameter. The same holds for box.
 */
const oval = (x: number, y: number, rx: number, ry: number, colour: string, more = ''): string =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${colour}" ${more}/>`
const box = (x: number, y: number, width: number, height: number, corner: number, colour: string, more = ''): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${corner}" fill="${colour}" ${more}/>`
const shape = (path: string, colour: string, opacity = 1): string =>
  `<path d="${path}" fill="${colour}" opacity="${opacity}"/>`
const line = (path: string, colour: string, width: number, opacity = 1): string =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" opacity="${opacity}"/>`

/** The picture of a card, around its own middle: about 50 units each way. */
export const CARD_MOTIFS = {
  arrowUp: (c1: string, accent: string) =>
    disc(0, 0, 44, WHITE, 0.18) +
    disc(0, 0, 34, WHITE, 0.95) +
    shape('M0-22L20 2H8V22H-8V2H-20Z', c1) +
    cardStar(30, -34, 9, accent) +
    cardStar(-34, -26, 6, accent, 0.8),
  welcome: (c1: string, accent: string) =>
    disc(0, 0, 46, WHITE, 0.2) +
    disc(0, 0, 36, WHITE) +
    disc(0, -8, 11, c1) +
    shape('M-20 24C-20 11-11 6 0 6S20 11 20 24Z', c1) +
    cardStar(34, -32, 8, accent) +
    cardStar(-38, -20, 6, accent, 0.85) +
    cardStar(40, 22, 5, accent, 0.7),
  // The ground colour isn't needed here, but its place is kept so that the accent stays the second
  // argument, as in the other motifs that use it.
  trophy: (_: string, accent: string) =>
    line('M-24-23H-40C-40-8-33-1-21 0M24-23H40C40-8 33-1 21 0', accent, 6) +
    shape('M-26-30H26V-12C26 3 12 8 0 8S-26 3-26-12Z', accent) +
    box(-6, 8, 12, 16, 0, accent) +
    box(-22, 24, 44, 10, 3, WHITE) +
    cardStar(0, -14, 11, WHITE, 0.9),
  // The ribbons come first, so the disc covers their upper ends.
  seal: (c1: string, accent: string) =>
    shape('M-22 20L-26 56L-15 48L-7 56L-2 20ZM22 20L26 56L15 48L7 56L2 20Z', c1) +
    disc(0, 0, 34, accent) +
    `<circle r="27" fill="none" stroke="${WHITE}" stroke-width="2.5" stroke-dasharray="3 3"/>` +
    cardStar(0, 0, 16, WHITE),
  rings: (_: string, accent: string) =>
    `<g fill="none" stroke-width="7"><circle cx="-14" r="24" stroke="${accent}"/>` +
    `<circle cx="14" r="24" stroke="${WHITE}" opacity="0.95"/></g>` +
    cardHeart(0, -34, 0.8, WHITE),
  // The three strings meet at 8,44 and are drawn first, so the balloons hide where they begin.
  balloons: (c1: string, accent: string) =>
    line('M-14 14L8 44M12 2L8 44M30 16L8 44', WHITE, 1.6, 0.8) +
    // Its colour is that of the ground.
    oval(30, -2, 15, 19, c1, `stroke="${WHITE}" stroke-width="2"`) +
    oval(-14, -6, 17, 21, WHITE) +
    oval(12, -18, 17, 21, accent),
  laurel: (c1: string, accent: string) =>
    [-48, -14, 20, 54]
      .flatMap(angle => {
        // Places a leaf on a circle of radius 36. For 20 degrees, the cosine gives 33.8 and the
        // sine 12.3, rounded to 34 and 12.
        const [x, y] = [Math.cos, Math.sin].map(part => Math.round(36 * part((angle * Math.PI) / 180)))
        // Each leaf is drawn twice, mirrored left and right. The one at 34,12 is turned by 20 + 24
        // = 44 degrees around its own middle, its twin at -34,12 by -44.
        return [1, -1].map(side =>
          oval(side * x, y, 6, 12, accent, `transform="rotate(${side * (angle + 24)} ${side * x} ${y})"`),
        )
      })
      .join('') +
    disc(0, 0, 22, c1) +
    cardStar(0, 0, 13, accent),
  confetti: (c1: string, accent: string) =>
    shape('M-26 28L0-26L26 28Z', WHITE) +
    shape('M-10.600-4H10.600L14.400 4H-14.400ZM-19.300 14H19.300L23.100 22H-23.100Z', c1, 0.85) +
    disc(0, -27, 6, accent) +
    disc(-34, -18, 5, accent) +
    disc(34, -22, 4, WHITE) +
    box(18, -40, 9, 9, 2, accent, 'transform="rotate(20)"') +
    cardStar(-18, -42, 7, accent),
  // Two arcs join the same two points, one of radius 38 going out and one of radius 33 coming
  // back; the crescent is what lies between them.
  crescent: (_: string, accent: string) =>
    shape('M30.600 22.500A38 38 0 1 1 4.800-37.700A33 33 0 1 0 30.600 22.500Z', accent) +
    cardStar(30, -14, 11, accent) +
    cardStar(-36, -30, 5, WHITE, 0.8),
  lantern: (_: string, accent: string) =>
    line('M0-50V-38', accent, 3) +
    shape('M-10-38H10L16-30H-16Z', accent) +
    shape('M-16-30H16L22 4C22 15 12 20 0 20S-22 15-22 4Z', accent, 0.95) +
    shape('M-9 8V-9A9 9 0 0 1 9-9V8Z', '#FEF3C7') +
    shape('M-12 20H12L8 28H-8Z', accent),
  palm: (_: string, accent: string) => {
    // The leaf grows from 3,-20, the top of the trunk, and the turns below use that same point, so
    // its foot stays in place.
    const frond = (transform: string) =>
      `<path transform="${transform}" d="M3-20C14-36 32-42 44-34C32-36 16-30 3-20Z" fill="${WHITE}"/>`
    // Three leaves are turned as drawn and two are mirrored. Moving by 6 after flipping x turns x
    // into 6 - x, which leaves the foot at 3.
    return (
      shape('M-4 40C-1 20 0 0 0-20H6C6 0 7 20 8 40Z', WHITE) +
      [-62, -22, 22].map(turn => frond(`rotate(${turn} 3 -20)`)).join('') +
      [-22, 22].map(turn => frond(`translate(6) scale(-1 1) rotate(${turn} 3 -20)`)).join('') +
      line('M-30 40H40', accent, 4)
    )
  },
  cap: (_: string, accent: string) =>
    shape('M-26 0L0 12L26 0V19C26 26 12 29 0 29S-26 26-26 19Z', WHITE, 0.95) +
    shape('M0-30L44-10L0 10L-44-10Z', accent) +
    line('M40-8V20', accent, 3) +
    disc(40, 22, 4, accent),
  cake: (c1: string, accent: string) =>
    [-14, 0, 14].map(x => box(x - 2, -34, 4, 18, 0, c1) + oval(x, -39, 3.5, 5, accent)).join('') +
    box(-24, -16, 48, 20, 5, accent) +
    box(-32, 2, 64, 26, 6, WHITE) +
    line('M-30 12q7.500-7 15 0t15 0t15 0t15 0', c1, 3),
  heart: (c1: string) =>
    cardHeart(0, 4, 2.6, WHITE) +
    cardHeart(0, 2, 1.4, c1, 0.9) +
    cardStar(43, -38, 8, WHITE, 0.9) +
    cardStar(-45, -30, 5, WHITE, 0.7),
}
export type Motif = keyof typeof CARD_MOTIFS

/**
 * Picked in turn by index, so its length has to match the remainder taken in the confetti pattern.
 */
const CONFETTI = [WHITE, '#FDE68A', '#BFDBFE', '#FBCFE8']

/** Points all over the ground, but none behind the words. */
const scattered = (length: number, right: number, down: number): { x: number; y: number; i: number }[] =>
  count(length)
    .map(i => ({ x: (right * i) % 640, y: (down * i) % 400, i }))
    .filter(({ x, y }) => Math.abs(x - 320) > 190 || y < 130)

/** What lies behind a card's picture and words, over its whole ground of 640 by 400. */
export const CARD_PATTERNS = {
  none: () => '',
  // Steps of 97 and 53 that wrap at the edges spread the dots without a visible grid. The dot with
  // index 7 lands at 679 % 640 = 39 and 371, with radius 2 + 1 = 3.
  dots: () =>
    count(28)
      .map(i => disc((97 * i) % 640, (53 * i) % 400, 2 + (i % 3), WHITE, 0.13))
      .join(''),
  // Each wave has four arcs of 160, together the full width of 640, and is then closed along the
  // bottom edge. The second starts 30 lower and lies over the first, so the white is denser there.
  waves: () =>
    shape('M0 330q80-34 160 0t160 0t160 0t160 0V400H0Z', WHITE, 0.14) +
    shape('M0 360q80-28 160 0t160 0t160 0t160 0V400H0Z', WHITE, 0.18),
  // Sixteen wedges start 22.5 degrees apart and are half as wide, which leaves equal gaps between
  // them.
  rays: () =>
    count(16)
      .map(s => {
        const [from, to] = [s, s + 0.5].map(part => {
          const angle = (part * Math.PI) / 8
          // The rays start at 320,150. A length of 520 takes them past the farthest corner, about
          // 406 away, so their outer ends lie beyond the ground.
          return `${(320 + 520 * Math.cos(angle)).toFixed(1)} ${(150 + 520 * Math.sin(angle)).toFixed(1)}`
        })
        return shape(`M320 150L${from}L${to}Z`, WHITE, s % 2 ? 0.04 : 0.09)
      })
      .join(''),
  // A point keeps its index when others are dropped, so the sizes 0.5, 0.7 and 0.9 follow the
  // original count. Index 1 at 83,61 stays; index 4 at 332,244 would be behind the words and goes.
  hearts: () =>
    scattered(20, 83, 61)
      .map(({ x, y, i }) => cardHeart(x, y, 0.5 + 0.2 * (i % 3), WHITE, 0.14))
      .join(''),
  clouds: () =>
    [
      [90, 360, 70, 22],
      [140, 348, 46, 24],
      [540, 352, 76, 22],
      [500, 340, 40, 22],
    ]
      .map(([x, y, rx, ry]) => oval(x, y, rx, ry, WHITE, 'opacity="0.35"'))
      .join(''),
  confetti: () =>
    count(24)
      .map(i => {
        // The remainders stop 20 short of the ground's size because a piece is drawn from its
        // upper left corner: before it is turned, 619 + 8 and 379 + 14 still fit. These points
        // aren't filtered, so pieces may also lie behind the words.
        const [x, y] = [(71 * i) % 620, (47 * i) % 380]
        const more = `opacity="0.55" transform="rotate(${(37 * i) % 90} ${x} ${y})"`
        // Even indexes give strips 14 high, odd ones squares of 8. As the colours repeat every
        // four, strips take the first and third colour, squares the second and fourth.
        return box(x, y, 8, i % 2 ? 8 : 14, 2, CONFETTI[i % 4], more)
      })
      .join(''),
  // Uses the filtered points like the hearts, with radii of 3, 5 and 7 in turn.
  stars: () =>
    scattered(28, 89, 59)
      .map(({ x, y, i }) => cardStar(x, y, 3 + 2 * (i % 3), WHITE, 0.35))
      .join(''),
}
export type Pattern = keyof typeof CARD_PATTERNS
