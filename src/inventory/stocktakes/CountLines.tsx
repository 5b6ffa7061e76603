/*
 * Draws the lines of a count sheet as a scrolling list in which some 40 rows exist at a time, each
 * placed by its index times a fixed height. Scrolling moves that window, and `goTo` moves it too
 * before it focuses a count, as the row may not exist yet. Keys are handled once on the box, which
 * finds the line by the `data-at` of the field. What is typed and how a contest is settled go to
 * `sheet`; the rows get the results back through `lines` and `typed`.
 */
import { type KeyboardEvent, memo, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { StepButton } from '../../foundation/forms/StepButton'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { useMedia } from '../../foundation/kit/useMedia'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatInt, textOf } from '../../foundation/text/numbers'
import { type CountSheet, isContested, shownLine, type TypedCount } from './countSheet'
import type { CountLine } from './jsonColumns'
import { differenceOf } from './stocktakeSummary'
import { stocktakeText } from './texts'

export interface CountLinesHandle {
  /** Goes to the count of an item. */
  focus: (itemId: string) => void
}

/**
 * Holds no counts itself: the parent must pass new `lines` and `typed` after the sheet changes.
 */
interface CountLinesProps {
  sheet: CountSheet
  lines: CountLine[]
  /**
   * By the item's id. A line without an entry shows its `counted_qty`.
   */
  typed: Readonly<Record<string, TypedCount>>
  locked: boolean
  /** Called by Enter in a count; true when it went elsewhere than to the next line. */
  onEnter: () => boolean
  handle: Ref<CountLinesHandle>
}

/** As many lines as the tallest list shows, with some to scroll into. */
const DRAWN = 40
/**
 * Rows kept above the first in view, out of the 40, so that a short scroll upwards meets no gap.
 */
const BEFORE = 8
/**
 * Sets the height of the sticky header and is taken off the visible room in `goTo`; both must
 * agree, or a focused line ends up partly out of view.
 */
const HEADER_PX = 36

const gridCls = 'grid items-center gap-x-3 px-3 md:grid-cols-[minmax(0,1fr)_10rem_8rem_11rem]'

/** The lines of a sheet, of which only those in view are drawn. Enter and the arrow keys go from count to count. */
export function CountLines({ sheet, lines, typed, locked, onEnter, handle }: CountLinesProps) {
  const { lang } = useLanguage()
  // Rows have exactly this height, since place, list height and scrolling are all reckoned from
  // it. A change to a row's layout has to fit within 44 px, or 84 px on narrow screens.
  const height = useMedia('(width >= 48rem)') ? 44 : 84
  const box = useRef<HTMLDivElement>(null)
  const [scrolled, setScrolled] = useState(0)

  // With 100 lines, 40 scrolled past draw rows 32 to 71. Near the end, 96 is held to 68, and rows
  // 60 to 99 are drawn, a full 40. With fewer lines than that the sum falls below 0 and the outer
  // `Math.max` starts at 0.
  const first = Math.max(0, Math.min(scrolled, lines.length - DRAWN + BEFORE) - BEFORE)
  // Rounded down to a multiple of 4 rows, so that most scroll events leave the state as it was and
  // draw nothing: at 44 px a row, 500 px is row 11 and gives 8.
  const follow = () => setScrolled(Math.floor((box.current?.scrollTop ?? 0) / height / 4) * 4)

  // Does nothing for an index outside the list, so stepping past either end leaves the focus where
  // it is, as does an item that `findIndex` answers with -1.
  function goTo(at: number) {
    const around = box.current
    if (!around || !lines[at]) return
    // `top` as scroll position puts the line right under the header; `top - room` puts it at the
    // bottom edge.
    const [top, room] = [at * height, around.clientHeight - HEADER_PX - height]
    around.scrollTop = Math.min(Math.max(around.scrollTop, top - room), top)
    // The scroll event would come too late: the row has to be in the document before the next line
    // looks for its field.
    flushSync(follow)
    const field = around.querySelector<HTMLElement>(`[data-at="${at}"]`)
    // The position is already set, and the browser's own scrolling on focus could move it again.
    field?.focus({ preventScroll: true })
    // The list can end below the window.
    field?.scrollIntoView?.({ block: 'nearest' })
  }
  // Without a list of dependencies the handle is made anew at each render, so `focus` searches the
  // current lines and uses the current height.
  useImperativeHandle(handle, () => ({
    focus: itemId => goTo(lines.findIndex(line => line.item_id === itemId)),
  }))

  function pressKey(event: KeyboardEvent<HTMLElement>) {
    // Yields NaN for anything but a count field, so Enter on one of the buttons of a contested
    // line still presses it.
    const at = Number(event.target instanceof HTMLInputElement ? event.target.dataset.at : Number.NaN)
    const step = { Enter: 1, ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (Number.isNaN(at) || !step) return
    // Keeps the arrow keys from their usual effect in the field or on the scrolling box.
    event.preventDefault()
    // `onEnter` is asked for Enter alone and may take the focus elsewhere; the arrows go straight
    // to the neighbour.
    if (event.key !== 'Enter' || !onEnter()) goTo(at + step)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only moves between the fields inside
    <div
      ref={box}
      onScroll={follow}
      onKeyDown={pressKey}
      data-testid="stocktake-lines"
      className={`${cardCls} relative max-h-[clamp(18rem,100dvh-var(--page-top,0px)-7rem,60rem)] overflow-y-auto overscroll-contain`}
    >
      <div
        aria-hidden
        style={{ height: HEADER_PX }}
        className={`${gridCls} sticky top-0 z-1 border-b border-slate-200 bg-slate-50 text-xs font-medium text-slate-600 max-md:grid-cols-[1fr_auto]`}
      >
        <span>{stocktakeText(lang, 'item')}</span>
        <span className="text-right max-md:hidden">{stocktakeText(lang, 'system')}</span>
        <span className="text-right">{stocktakeText(lang, 'counted')}</span>
        <span className="text-right max-md:hidden">{stocktakeText(lang, 'diff')}</span>
      </div>
      <ul className="relative" style={{ height: lines.length * height }}>
        {lines.slice(first, first + DRAWN).map((line, place) => (
          <CountRow
            key={line.item_id}
            sheet={sheet}
            line={line}
            locked={locked}
            height={height}
            lang={lang}
            at={first + place}
            count={lines.length}
            typed={typed[line.item_id]}
          />
        ))}
      </ul>
    </div>
  )
}

interface CountRowProps {
  sheet: CountSheet
  line: CountLine
  typed: TypedCount | undefined
  /**
   * The index in the whole list, not among the drawn rows. It sets the row's position and the
   * `data-at` that `goTo` looks for.
   */
  at: number
  /**
   * The length of the whole list, told to screen readers because the document holds just a part of
   * it.
   */
  count: number
  height: number
  locked: boolean
  lang: Lang
}

/** What the books say, or between which two figures all are right. */
export const systemText = ({ system_qty: least, system_most: most = least }: CountLine): string =>
  ltr(least === most ? formatInt(least) : `${formatInt(least)} – ${formatInt(most)}`)

/**
 * While scrolling, rows that stay in the window are not drawn again, provided that `sheet`, `line`
 * and `typed` keep their identity. Changing one of these objects in place would leave the row as
 * it was.
 */
const CountRow = memo(function CountRow({ sheet, line, typed, at, count, height, locked, lang }: CountRowProps) {
  const { item_id, code, name, coming } = line
  // Null when there is no difference to tell, which leaves the cell blank; 0 is written out. Both
  // take the pale tone.
  const diff = differenceOf(shownLine(line, typed))
  // A locked sheet shows the plain difference, as there is nothing left to choose.
  const contested = !locked && isContested(line, typed)
  const tone = !diff ? 'text-slate-500' : diff < 0 ? 'text-rose-700' : 'text-emerald-800'

  return (
    <li
      aria-setsize={count}
      aria-posinset={at + 1}
      style={{ height, top: at * height }}
      className={`${gridCls} absolute inset-x-0 border-b border-slate-100 text-sm max-md:grid-cols-[auto_1fr_7rem] max-md:content-center ${contested ? 'bg-amber-50' : 'bg-white focus-within:bg-brand-tint'}`}
    >
      <span className="flex min-w-0 items-baseline gap-2 max-md:col-span-3">
        <bdi className="truncate font-medium text-slate-900">{name}</bdi>
        {code && <bdi className="shrink-0 text-xs text-slate-500">{code}</bdi>}
        {Boolean(coming) && (
          <span data-testid={`stocktake-coming-${item_id}`} className="shrink-0 text-xs text-amber-800">
            {fillTemplate(stocktakeText(lang, 'coming'), { n: ltr(formatInt(coming)) })}
            <span className="max-md:hidden"> · {stocktakeText(lang, 'confirm_first')}</span>
          </span>
        )}
      </span>
      <span className={`text-right text-slate-600 tabular-nums ${contested ? 'max-md:hidden' : ''}`}>
        <span className="text-xs md:hidden">{stocktakeText(lang, 'system')} </span>
        {systemText(line)}
      </span>
      <AmountInput
        data-at={at}
        data-item={item_id}
        data-testid={`stocktake-count-${item_id}`}
        aria-label={`${stocktakeText(lang, 'counted')}: ${name}`}
        value={typed ? typed.text : line.counted_qty}
        onText={text => sheet.type(item_id, text)}
        disabled={locked}
        className={`${inputCls} scroll-my-3 py-1.5! max-md:order-last`}
      />
      {contested ? (
        <span className="flex justify-end gap-1.5 whitespace-nowrap max-md:col-span-2">
          {(['theirs', 'mine'] as const).map(whose => {
            // Each button names the figure it would keep. An empty one is shown as a word, so the
            // choice doesn't look blank.
            const chosen = whose === 'mine' ? textOf(typed?.text) : textOf(line.counted_qty)
            return (
              <StepButton
                key={whose}
                title={whose === 'theirs' ? (line.counted_by ?? '') : undefined}
                testId={`stocktake-${whose}-${item_id}`}
                onStep={() => sheet.settle(item_id, whose)}
              >
                {fillTemplate(stocktakeText(lang, whose === 'mine' ? 'keep_mine' : 'take_theirs'), {
                  n: chosen === '' ? stocktakeText(lang, 'nothing') : apart(chosen),
                })}
              </StepButton>
            )
          })}
        </span>
      ) : (
        <span className={`text-right font-medium tabular-nums ${tone}`}>
          {diff !== null && ltr(`${diff > 0 ? '+' : ''}${formatInt(diff)}`)}
        </span>
      )}
    </li>
  )
})
