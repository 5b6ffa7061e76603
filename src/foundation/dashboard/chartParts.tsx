import { OneLine } from '../kit/OneLine'
import type { Lang } from '../text/language'
import { useLanguage } from '../text/language'

export const CHART_COLOURS = ['#4A2FE0', '#2F6FD0', '#7B5CFF', '#9C85FF', '#BFB0FF', '#D6E4F9']

/** The colour of a place; all places after the last colour share that one. */
export const colourUpTo = (place: number, last: number): string => CHART_COLOURS[Math.min(place, last)]

/** A rounded share in percent; 0 % of nothing. */
export const sharePercent = (value: number, whole: number): string =>
  `${whole ? Math.round((value / whole) * 100) : 0}%`

const monthFormats: Record<Lang, Intl.DateTimeFormat> = {
  ar: new Intl.DateTimeFormat('ar-SA-u-nu-latn-ca-gregory', { month: 'short', timeZone: 'UTC' }),
  en: new Intl.DateTimeFormat('en', { month: 'short', timeZone: 'UTC' }),
}

/** The short name of a month, "YYYY-MM". */
export function monthName(key: string, lang: Lang): string {
  const date = new Date(`${key}-01T00:00:00Z`)
  return Number.isNaN(date.getTime()) ? key : monthFormats[lang].format(date)
}

interface MonthLabelsProps {
  /** The months, each at its place in percent of the width. */
  months: { key: string; left: number }[]
  /** Names only every second month, counted back from the last: always, or where there is little room. */
  everySecond: 'always' | 'narrow'
}

/** The months under a chart. They stand outside its drawing, which is stretched to its card. */
export function MonthLabels({ months, everySecond }: MonthLabelsProps) {
  const { lang } = useLanguage()
  return (
    <div aria-hidden className="relative h-5 text-[11px] leading-5 text-slate-600">
      {months.map(({ key, left }, at) => {
        const skipped = (months.length - 1 - at) % 2 === 1
        if (skipped && everySecond === 'always') return null
        return (
          <span
            key={key}
            dir="auto"
            className={`absolute -translate-x-1/2 whitespace-nowrap ${skipped && months.length > 6 ? '@max-lg:hidden' : ''}`}
            style={{ left: `${left}%` }}
          >
            {monthName(key, lang)}
          </span>
        )
      })}
    </div>
  )
}

const decimals = (figure: string): string => /\.\d+$/.exec(figure)?.[0] ?? ''

/** A figure in a column of others: one with fewer decimals keeps their room, so that the points stand in line. */
export function Figure({ text, among }: { text: string; among: readonly string[] }) {
  const longest = among.map(decimals).reduce((one, other) => (other.length > one.length ? other : one), '')
  return (
    <bdi dir="ltr" className="text-right font-semibold">
      {text}
      <span aria-hidden className="invisible">
        {longest.slice(decimals(text).length)}
      </span>
    </bdi>
  )
}

export const Share = ({ text }: { text: string }) => (
  <bdi dir="ltr" className="min-w-8 text-right text-xs text-slate-600">
    {text}
  </bdi>
)

interface LegendProps {
  items: { label: string; value: string; share?: string; colour: string }[]
  className?: string
}

/** What the colours of a chart stand for. */
export function Legend({ items, className = '' }: LegendProps) {
  const figures = items.map(({ value }) => value)
  return (
    <ul
      className={`grid gap-x-2 gap-y-1.5 text-sm ${items.some(({ share }) => share) ? 'grid-cols-[auto_minmax(0,1fr)_auto_auto]' : 'grid-cols-[auto_minmax(0,1fr)_auto]'} ${className}`}
    >
      {items.map(({ label, value, share, colour }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two records can have one name
        <li key={`${at} ${label}`} className="col-span-full grid grid-cols-subgrid items-center">
          <span aria-hidden className="size-2.5 rounded-sm" style={{ background: colour }} />
          <OneLine text={label} className="text-slate-600" />
          <Figure text={value} among={figures} />
          {share && <Share text={share} />}
        </li>
      ))}
    </ul>
  )
}
