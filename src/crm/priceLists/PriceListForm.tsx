/*
 * Edits the name, dates and state of a price list along with its lines, which can run into the
 * thousands. The lines live in one state array; a search and a pager only choose which of them are
 * drawn, while saving takes them all. Rows report changes upwards, where the line with the same id
 * is replaced. Typing a code looks up its item at once in what the finder knows; leaving the field
 * may ask for one it doesn't know yet.
 */
import { PackagePlus, Plus, X } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { InventoryItem, PriceList } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { type Suggest, SuggestInput, type Suggestion } from '../../foundation/forms/SuggestInput'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { Pager } from '../../foundation/lists/pages/Pager'
import { normalizePriceItems } from '../../foundation/reference/priceLists'
import { useLanguage } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { plain } from '../../foundation/text/textSearch'
import { type ItemFinder, type Items, itemFinder } from '../../inventory/itemSearch'
import { everyItem } from '../../inventory/useItems'
import { linesOf, newPriceLine, type PriceLine, withCode, withInventory } from './priceLines'
import { priceListText } from './texts'

export type PriceListValues = Pick<PriceList, 'name' | 'active' | 'valid_from' | 'valid_to' | 'items'>

interface PriceListFormProps {
  /** None for a new list. */
  initial?: PriceList
  /**
   * Either the items themselves or a finder with `byCode`; `fill` tells the two apart.
   */
  inventory: Items
  /** False or null when it wasn't saved. */
  onSave: (values: PriceListValues) => Promise<unknown>
}

/** As many lines as a browser draws without a pause. */
const PAGE_SIZE = 50

/** Suggests items by their codes, which not every one has. */
function suggestCodes(stock: ItemFinder): Suggest {
  const coded = (few: Suggestion[]) => few.filter(({ value }) => stock.byCode(value)?.code)
  return text => {
    const few = stock.suggest(text)
    // The finder answers with an array or a promise of one. An array is filtered on the spot, so
    // what is known already needs no wait.
    return Array.isArray(few) ? coded(few) : few.then(coded)
  }
}

/** The prices of a list, and when they hold. */
export function PriceListForm({ initial, inventory, onSave }: PriceListFormProps) {
  const { lang } = useLanguage()
  const [name, setName] = useState(initial?.name ?? '')
  // Keeps the date alone: '2026-03-01T00:00:00' becomes '2026-03-01'. Null becomes an empty field,
  // which saving turns back into null.
  const [from, setFrom] = useState(initial?.valid_from?.slice(0, 10) ?? '')
  const [to, setTo] = useState(initial?.valid_to?.slice(0, 10) ?? '')
  // Anything but false counts as active, a new list included.
  const [active, setActive] = useState(initial?.active !== false)
  // `linesOf` gives out new ids, so it runs as an initializer, on mounting; a later change of
  // `initial` doesn't reach an open form.
  const [lines, setLines] = useState(() => linesOf(initial))
  const [changes, setChanges] = useState(0)
  const [query, setQuery] = useState('')
  /** The ids that a search found. They stay while their lines are changed, whatever becomes of them. */
  const [found, setFound] = useState<ReadonlySet<string>>()
  const [page, setPage] = useState(0)
  const [filling, setFilling] = useState(false)
  const list = useRef<HTMLDivElement>(null)

  const stock = itemFinder(inventory)
  const suggest = useMemo(() => suggestCodes(stock), [stock])

  // Undefined means no search and shows all lines; an empty set means a search without hits and
  // shows none.
  const matching = found ? lines.filter(({ id }) => found.has(id)) : lines
  const pages = Math.max(1, Math.ceil(matching.length / PAGE_SIZE))
  // The page can outlast its lines, so it is held to the last one there is. With 51 lines on page
  // index 1, removing one leaves a single page: min(1, 0) × 50 starts at 0.
  const first = Math.min(page, pages - 1) * PAGE_SIZE
  const shown = matching.slice(first, first + PAGE_SIZE)

  function change(next: PriceLine[]) {
    setLines(next)
    setChanges(changes + 1)
  }
  const changeLine = (changed: PriceLine) => change(lines.map(line => (line.id === changed.id ? changed : line)))

  // Matches codes and names as they are at the moment of typing and starts again at the first
  // page. Blank text ends the search.
  function search(text: string) {
    const sought = plain(text.trim())
    setQuery(text)
    setPage(0)
    setFound(
      sought
        ? new Set(lines.filter(line => plain(`${line.code}\n${line.name}`).includes(sought)).map(({ id }) => id))
        : undefined,
    )
  }

  // The updater merges into the lines as they are by then, since they can be edited while the
  // items are being fetched.
  const fillWith = (items: readonly InventoryItem[]) => {
    setLines(current => withInventory(current, items))
    setChanges(changes + 1)
  }
  async function fill() {
    // A plain array is used as it is; with a finder, `everyItem` has to be awaited first.
    if (!('byCode' in inventory)) return fillWith(inventory)
    setFilling(true)
    // The failure is caught here, so the button is enabled again either way. Lines change only if
    // items came back.
    const all = await everyItem().catch(tellFailure)
    setFilling(false)
    if (all) fillWith(all)
  }

  /** A code that was typed and left names its item, also where only the server knows that. */
  async function leaveCode(before: PriceLine, { id, code }: PriceLine) {
    // Without `learn` there is nobody to ask. A code left as it was, or blank, is passed over too,
    // so merely walking through the fields changes nothing.
    if (!stock.learn || code === before.code || !code.trim()) return
    if (!stock.byCode(code)) await stock.learn([code])
    const item = stock.byCode(code)
    // The answer may come late. It is used only where the line still has this code and the name
    // from before the typing, so a name entered meanwhile isn't overwritten; `withCode` likewise
    // keeps a price that stands there by then.
    const waits = (line: PriceLine) => line.id === id && line.code === code && line.name === before.name
    if (item?.code) setLines(current => current.map(line => (waits(line) ? withCode(line, code, item) : line)))
  }

  function addLine() {
    // Forces the new row into the page before the focus is set; otherwise the query below would
    // find the row that was last until now.
    flushSync(() => {
      // Ends the search first, because the new line's id isn't in `found` and the line would stay
      // hidden. It also goes back to page 0, so `setPage` has to come after it.
      search('')
      change([...lines, newPriceLine()])
      // The old length is the index of the new line: with 50 lines it is 50, on page index 1; with
      // 49 it still fits page 0.
      setPage(Math.floor(lines.length / PAGE_SIZE))
    })
    list.current?.querySelector<HTMLElement>('[data-line]:last-child input')?.focus()
  }

  // Saving hands over `lines`, not `shown`, so lines on other pages or outside a search are kept.
  return (
    <Form
      id="pl"
      recordName={name}
      onSave={() =>
        onSave({
          name: name.trim(),
          active,
          valid_from: from || null,
          valid_to: to || null,
          items: normalizePriceItems(lines),
        })
      }
    >
      <FieldLabel label={priceListText(lang, 'name')}>
        <input
          required
          data-testid="pl-name"
          value={name}
          onChange={({ target }) => setName(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <div className="grid gap-x-4 sm:grid-cols-3">
        <FieldLabel label={priceListText(lang, 'starts')}>
          <DateInput data-testid="pl-from" value={from} onChange={({ target }) => setFrom(target.value)} />
        </FieldLabel>
        <FieldLabel label={priceListText(lang, 'ends')}>
          <DateInput data-testid="pl-to" value={to} onChange={({ target }) => setTo(target.value)} />
        </FieldLabel>
        <FieldLabel label={priceListText(lang, 'active')}>
          <select
            data-testid="pl-active"
            value={active ? 'yes' : 'no'}
            onChange={({ target }) => setActive(target.value === 'yes')}
            className={inputCls}
          >
            <option value="yes">{priceListText(lang, 'active')}</option>
            <option value="no">{priceListText(lang, 'inactive')}</option>
          </select>
        </FieldLabel>
      </div>

      {/* Tells the dialog around of changes to lines that aren't shown any more. */}
      <input type="hidden" value={changes} />
      <div className="mb-3 flex flex-wrap items-center gap-2">
        <h3 className="me-auto font-medium text-slate-600 text-sm">{priceListText(lang, 'items')}</h3>
        {(lines.length > PAGE_SIZE || found) && (
          <SearchBox
            testId="pl-search"
            value={query}
            onChange={search}
            placeholder={priceListText(lang, 'find_item')}
          />
        )}
        <button type="button" data-testid="pl-fill" disabled={filling} onClick={fill} className={secondaryBtnCls}>
          <PackagePlus aria-hidden className="size-4" />
          {priceListText(lang, 'fill')}
        </button>
      </div>
      <div ref={list} className="grid gap-2 max-sm:gap-5">
        {shown.map(line => (
          <PriceRow
            key={line.id}
            line={line}
            suggest={suggest}
            itemOf={code => stock.byCode(code)}
            onChange={changeLine}
            onLeave={leaveCode}
            onRemove={lines.length > 1 ? () => change(lines.filter(({ id }) => id !== line.id)) : undefined}
          />
        ))}
      </div>
      <div className="mt-3 grid gap-3">
        {pages > 1 && (
          <Pager
            id="pl-lines"
            range={`${first + 1}–${first + shown.length} / ${matching.length}`}
            page={first / PAGE_SIZE}
            pages={pages}
            onPage={setPage}
          />
        )}
        <button
          type="button"
          data-testid="pl-add"
          onClick={addLine}
          className={`${secondaryBtnCls} justify-self-start`}
        >
          <Plus aria-hidden className="size-4" />
          {priceListText(lang, 'add_item')}
        </button>
      </div>
    </Form>
  )
}

interface PriceRowProps {
  line: PriceLine
  suggest: Suggest
  itemOf: (code: string) => InventoryItem | undefined
  onChange: (line: PriceLine) => void
  /** The code was left; `before` is the line as it was when the typing began. */
  onLeave: (before: PriceLine, line: PriceLine) => void
  /** Absent for the only line. */
  onRemove?: () => void
}

function PriceRow({ line, suggest, itemOf, onChange, onLeave, onRemove }: PriceRowProps) {
  const { lang } = useLanguage()
  // Retaken each time the code field gets the focus. Every keystroke starts from it and not from
  // `line`: with a blank price, 'A1' may bring 5, and 'A12' then still finds the price blank and
  // brings its own.
  const [before, setBefore] = useState(line)

  // An unknown or unfinished code leaves the name and price of `before`, dropping what a shorter
  // code had brought in.
  const enterCode = (text: string) => {
    const item = itemOf(text)
    // An item without a code is known by its id, which no price list holds.
    onChange(withCode(before, text, item?.code ? item : undefined))
  }
  const labels = { code: priceListText(lang, 'code'), item: priceListText(lang, 'item') }
  return (
    <div data-line className="flex flex-wrap items-center gap-2 sm:flex-nowrap">
      <div className="w-44 shrink-0 max-sm:min-w-0 max-sm:flex-1">
        <SuggestInput
          dir="ltr"
          data-testid="pl-code"
          aria-label={labels.code}
          placeholder={labels.code}
          value={line.code}
          suggest={suggest}
          onFocus={() => setBefore(line)}
          onText={enterCode}
          onBlur={() => onLeave(before, line)}
        />
      </div>
      <div className="min-w-0 grow max-sm:order-last max-sm:basis-full">
        <input
          data-testid="pl-item"
          aria-label={labels.item}
          placeholder={labels.item}
          value={textOf(line.name)}
          onChange={({ target }) => onChange({ ...line, name: target.value })}
          className={inputCls}
        />
      </div>
      <div className="w-32 shrink-0 max-sm:w-24">
        <AmountInput
          data-testid="pl-price"
          aria-label={priceListText(lang, 'price')}
          // What a blank price is saved as.
          placeholder="0.00"
          value={line.price}
          onText={price => onChange({ ...line, price })}
        />
      </div>
      <button
        type="button"
        aria-label={priceListText(lang, 'remove_item')}
        disabled={!onRemove}
        onClick={onRemove}
        className={iconBtnCls}
      >
        <X aria-hidden className="size-4" />
      </button>
    </div>
  )
}
