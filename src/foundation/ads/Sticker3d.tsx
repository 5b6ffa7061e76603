/*
 * Draws a sticker as inline SVG from one base colour: a gradient runs from a lighter to a darker
 * mix of it, a still darker stroke edges it, and two ellipses clipped to the outline add gloss and
 * shade. The kind selects the outline from one table and, for some kinds, a white mark from
 * another. The drawing is hidden from screen readers, so it can't be the sole carrier of a
 * message.
 */
import { type ReactNode, useId } from 'react'
import { hex6, mixColour, STICKER_COLORS, type StickerKind } from './stickers'

/** Drawn in a box of 100 by 100. */
const OUTLINES: Record<StickerKind, string> = {
  star: 'M50 8L62.3 37 93.7 39.8 70 60.5 77 91.2 50 75 23 91.2 30 60.5 6.3 39.8 37.7 37Z',
  heart:
    'M50 88C22 68 6 52 6 33 6 19 17 10 29 10 38 10 46 15 50 23 54 15 62 10 71 10 83 10 94 19 94 33 94 52 78 68 50 88Z',
  gift:
    'M50 27C44 8 26 2 23 12 20 22 36 27 50 27ZM50 27C64 27 80 22 77 12 74 2 56 8 50 27Z' +
    'M18 38H82A6 6 0 0 1 88 44V84A6 6 0 0 1 82 90H18A6 6 0 0 1 12 84V44A6 6 0 0 1 18 38Z' +
    'M13 26H87A5 5 0 0 1 92 31V41A5 5 0 0 1 87 46H13A5 5 0 0 1 8 41V31A5 5 0 0 1 13 26Z',
  crown: 'M16 80L7 31Q7 26 12 29L31 47 46 16Q50 10 54 16L69 47 88 29Q93 26 93 31L84 80Q83 88 74 88H26Q17 88 16 80Z',
  bolt: 'M58 4L20 56H45L34 96 80 41H54Z',
  diamond: 'M28 14H72L94 38 50 90 6 38Z',
  medal: 'M24 4H44L58 40 38 48ZM56 4H76L62 48 42 40ZM50 36A28 28 0 1 1 50 92 28 28 0 1 1 50 36Z',
  percent:
    'M50 4L60.1 12.3 73 10.2 77.6 22.4 89.8 27 87.7 39.9 96 50 87.7 60.1 89.8 73 77.6 77.6 73 89.8 60.1 87.7 50 96 ' +
    '39.9 87.7 27 89.8 22.4 77.6 10.2 73 12.3 60.1 4 50 12.3 39.9 10.2 27 22.4 22.4 27 10.2 39.9 12.3Z',
  fire: 'M52 4C56 24 82 38 82 64 82 83 68 96 50 96 32 96 18 83 18 65 18 50 27 43 31 30 37 34 41 41 42 48 49 36 52 20 52 4Z',
  shield: 'M50 6Q67 17 86 18V48Q86 80 50 94 14 80 14 48V18Q33 17 50 6Z',
}

/**
 * The y is the baseline of the text, not its middle, so it has to be tuned together with the size.
 * Both marks sit 12 below the centre they belong to: 62 for the outline centred on 50, 76 for the
 * medal's disc centred on 64.
 */
const mark = (text: string, size: number, y: number) => (
  <text
    x="50"
    y={y}
    fontSize={size}
    fontWeight="900"
    textAnchor="middle"
    fontFamily="Roboto, Arial, sans-serif"
    fill="#fff"
  >
    {text}
  </text>
)

/**
 * A kind without an entry yields undefined, which React draws as nothing. The elements are made
 * once and shared by all stickers, which works because they hold no ids.
 */
const MARKS: Partial<Record<StickerKind, ReactNode>> = {
  percent: mark('%', 38, 62),
  medal: mark('1', 30, 76),
  shield: (
    <path
      d="M32 50L46 64 70 36"
      fill="none"
      stroke="#fff"
      strokeWidth="9"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  ),
  gift: <path d="M50 26V90M12 62H88" stroke="#fff" strokeOpacity=".75" strokeWidth="7" />,
}

/** A sticker with light and depth, made from one colour. */
export function Sticker3d({ kind = 'star', fill = '' }: { kind?: StickerKind; fill?: string }) {
  // Ids count for the whole document. With fixed ones, a second sticker's url(#…) would find the
  // gradient and the outline of the first.
  const id = useId()
  // The shades are mixed from six digits: #0f0 becomes #00ff00, while rgb(0,255,0) gives null and
  // the kind's own colour steps in.
  const base = hex6(fill) ?? STICKER_COLORS[kind]
  // SVG paints in document order, so the mark comes last to stay clear of the gloss and the shade.
  return (
    <svg
      viewBox="0 0 100 100"
      className="block w-full overflow-visible"
      style={{ filter: 'drop-shadow(0 6px 5px rgba(15,23,42,.35))' }}
      aria-hidden="true"
      data-testid={`sticker3d-${kind}`}
    >
      <defs>
        <linearGradient id={`${id}fill`} x1=".15" y1="0" x2=".85" y2="1">
          <stop offset="0" stopColor={mixColour(base, 'w', 0.45)} />
          <stop offset=".5" stopColor={base} />
          <stop offset="1" stopColor={mixColour(base, 'k', 0.28)} />
        </linearGradient>
        <clipPath id={`${id}clip`}>
          <path d={OUTLINES[kind]} />
        </clipPath>
      </defs>
      <path
        d={OUTLINES[kind]}
        fill={`url(#${id}fill)`}
        stroke={mixColour(base, 'k', 0.45)}
        strokeWidth="2.6"
        strokeLinejoin="round"
      />
      <g clipPath={`url(#${id}clip)`}>
        <ellipse cx="34" cy="26" rx="30" ry="15" fill="#fff" opacity=".38" transform="rotate(-24 34 26)" />
        <ellipse cx="70" cy="92" rx="40" ry="16" opacity=".14" />
      </g>
      {MARKS[kind]}
    </svg>
  )
}
