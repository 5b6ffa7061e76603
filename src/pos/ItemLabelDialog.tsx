/*
 * Shows a dialog that prints barcode labels for chosen items and makes codes for those without a
 * usable one. Each render derives the lines from the items, the codes made here and the typed
 * counts, then splits them into printable and missing. createCodes saves new codes one after
 * another and moves items from missing to printable; print repeats each label by its count and
 * sends the sheet to a frame. Both share the busy flag, which disables the two buttons while
 * either runs.
 */
import { Printer } from 'lucide-react'
import { useRef, useState } from 'react'
import type { InventoryItem } from '../foundation/backend/schema'
import { AmountInput } from '../foundation/kit/AmountInput'
import { CheckField } from '../foundation/kit/CheckField'
import { EmptyNote } from '../foundation/kit/EmptyNote'
import { FieldLabel } from '../foundation/kit/FieldLabel'
import { Modal } from '../foundation/kit/Modal'
import { Notice } from '../foundation/kit/Notice'
import { failureReason } from '../foundation/kit/saveMessages'
import { dialogBarCls, inputCls, primaryBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { showToast } from '../foundation/kit/toasts'
import { printHtmlInFrame } from '../foundation/reports/printFrame'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { formatInt } from '../foundation/text/numbers'
import { barcodeFormat, newStoreEan13s } from './devices/barcodes'
import {
  DEFAULT_LABEL_TEMPLATE,
  LABEL_TEMPLATES,
  type LabelLine,
  labelHtml,
  labelJobTotal,
  labelSheetHtml,
  labelTemplate,
  validateLabelJob,
} from './devices/labels'
import { labelText } from './labelTexts'

/**
 * Items past this number are neither listed, printed nor given codes in this dialog; a note below
 * the list tells how many there are.
 */
const MOST_ITEMS = 60

interface ItemLabelDialogProps {
  open: boolean
  onClose: () => void
  items: InventoryItem[]
  /**
   * Wider than items: their barcodes are passed to the generator as taken, so that a new code
   * doesn't repeat one of an item that isn't being printed.
   */
  allItems: InventoryItem[]
  business?: string
  /** Stores a code made here; true when it was saved. */
  onSaveBarcode: (itemId: string, barcode: string) => Promise<boolean>
}

/** Prints barcode labels for items, and gives a barcode to those that have none. */
export function ItemLabelDialog({ open, onClose, items, allItems, business, onSaveBarcode }: ItemLabelDialogProps) {
  const { lang, dir } = useLanguage()
  const [templateId, setTemplateId] = useState(DEFAULT_LABEL_TEMPLATE)
  const [showPrice, setShowPrice] = useState(true)
  // Kept as typed text by item id, so a field can be empty or half typed. An item without an entry
  // counts as '1'.
  const [counts, setCounts] = useState<Record<string, string>>({})
  /** The codes that were made here, by item. */
  const [codes, setCodes] = useState<Record<string, string>>({})
  /** Another item can have one that wasn't saved. */
  const tried = useRef<string[]>([])
  const [busy, setBusy] = useState(false)

  // A code made here goes over the item's own barcode, so the line becomes printable at once,
  // without waiting for the items prop to bring the saved value.
  const lines = items.slice(0, MOST_ITEMS).map(item => ({
    item: { ...item, barcode: codes[item.id] ?? item.barcode },
    qty: counts[item.id] ?? '1',
  }))
  const printable = lines.filter(({ item }) => barcodeFormat(item.barcode))
  // An item whose barcode has no recognised format counts as missing too, so createCodes replaces
  // that barcode as well as filling empty ones.
  const missing = lines.filter(({ item }) => !barcodeFormat(item.barcode)).map(({ item }) => item.id)
  const text = (key: Parameters<typeof labelText>[1], values: Record<string, string> = {}) =>
    fillTemplate(labelText(lang, key), values)

  // Saves go one by one, and a failed one doesn't stop the rest. With three missing items and the
  // second save failing, the first and third get codes, created ends at 2 and no success message
  // appears. Pressing again handles just the item still missing.
  async function createCodes() {
    setBusy(true)
    // The tried codes are added because a refused one may belong to an item that allItems doesn't
    // show. Without them the next press could offer the same code again.
    const free = newStoreEan13s([...allItems.map(({ barcode }) => barcode), ...tried.current])
    let created = 0
    for (const id of missing) {
      const code = free.next().value
      // The generator has run out. The loop ends with created below missing.length, so success
      // isn't announced.
      if (!code) break
      // Noted before the save, so that a code whose save fails is remembered as well.
      tried.current.push(code)
      if (!(await onSaveBarcode(id, code))) continue
      created++
      // The updater form is needed: this function still holds the codes of the render in which it
      // was started, and spreading those would drop what earlier rounds of the loop added.
      setCodes(known => ({ ...known, [id]: code }))
    }
    setBusy(false)
    // Whoever saves them tells what failed.
    if (created === missing.length) showToast(text('created'), 'success')
  }

  // The button calling this is disabled while validateLabelJob finds a fault in the printable
  // lines, so the counts have been checked before they are used here.
  async function print() {
    setBusy(true)
    try {
      // The drawing code is loaded on the first print rather than with the dialog. The import sits
      // inside the try so that a failed load is shown as a message too.
      const { barcodeSvg } = await import('./devices/barcodeSvg')
      // One flat list of labels in the order of the lines: counts of '2' and '3' give five
      // entries, the first item's label twice and then the second's three times.
      const labels = printable.flatMap(({ item, qty }) => {
        const label = labelHtml(item, barcodeSvg(item.barcode), { showPrice, showCode: true, business })
        // Array needs the number, not the text: Array('3') would be a list holding one string,
        // while Array(3) has three places to fill.
        return Array<string>(Number(qty)).fill(label)
      })
      printHtmlInFrame(labelSheetHtml(labels, labelTemplate(templateId), dir))
    } catch (error) {
      showToast(failureReason(error))
    }
    // Reached after success and after a caught failure alike, so the buttons come back in both
    // cases.
    setBusy(false)
  }

  return (
    <Modal open={open} wide title={text('title')} onClose={onClose}>
      <div data-testid="item-label-modal">
        <div className="flex flex-wrap gap-x-6">
          <FieldLabel label={text('template')} className="grow basis-60 sm:max-w-xs">
            <select
              data-testid="item-label-tpl"
              value={templateId}
              onChange={({ target }) => setTemplateId(target.value)}
              className={inputCls}
            >
              {LABEL_TEMPLATES.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name[lang]}
                </option>
              ))}
            </select>
          </FieldLabel>
          <CheckField
            label={text('show_price')}
            checked={showPrice}
            onChange={setShowPrice}
            className="mb-4 self-end"
          />
        </div>

        {missing.length > 0 && (
          <Notice
            tone="warn"
            className="mb-4 flex-wrap"
            action={
              <button
                type="button"
                data-testid="item-label-generate"
                disabled={busy}
                onClick={createCodes}
                className={secondaryBtnCls}
              >
                {text('create')}
              </button>
            }
          >
            {text('missing', { count: formatInt(missing.length) })}
          </Notice>
        )}

        <LabelLines lines={lines} onCount={(id, count) => setCounts({ ...counts, [id]: count })} />
        {items.length > MOST_ITEMS && (
          <p className="mt-3 text-sm text-slate-600">
            {text('first_items', { shown: formatInt(MOST_ITEMS), count: formatInt(items.length) })}
          </p>
        )}

        <div className={dialogBarCls}>
          <button
            type="button"
            data-testid="item-label-print"
            disabled={busy || validateLabelJob(printable).length > 0}
            onClick={print}
            className={primaryBtnCls}
          >
            <Printer aria-hidden className="size-4" />
            {text('print', { count: formatInt(labelJobTotal(printable)) })}
          </button>
        </div>
      </div>
    </Modal>
  )
}

interface LabelLinesProps {
  lines: (LabelLine & { item: InventoryItem })[]
  /**
   * Hands up the text as typed; checking it is left to validateLabelJob.
   */
  onCount: (itemId: string, count: string) => void
}

function LabelLines({ lines, onCount }: LabelLinesProps) {
  const { lang } = useLanguage()
  if (lines.length === 0) return <EmptyNote text={labelText(lang, 'none')} />
  return (
    <>
      <p aria-hidden className="pb-1 text-end text-xs text-slate-600">
        {labelText(lang, 'count')}
      </p>
      <ul className="divide-y divide-slate-100 border-y border-slate-200">
        {lines.map(({ item, qty }) => {
          // Decides the colour only. A barcode of unknown format is still shown, in red, while an
          // absent one gets the no_barcode text. The count field is checked line by line with
          // allowGenerate set, unlike the check behind the print button.
          const isValid = Boolean(barcodeFormat(item.barcode))
          return (
            <li key={item.id} className="flex items-center gap-4 py-2">
              <div className="min-w-0 grow break-words text-sm">
                <bdi className="font-medium text-slate-900">{item.name}</bdi>
                <div className={isValid ? 'text-slate-600' : 'text-rose-700'}>
                  {item.barcode ? <bdi dir="ltr">{item.barcode}</bdi> : labelText(lang, 'no_barcode')}
                </div>
              </div>
              <AmountInput
                value={qty}
                onText={count => onCount(item.id, count)}
                data-testid="item-label-qty"
                inputMode="numeric"
                aria-label={fillTemplate(labelText(lang, 'count_of'), { name: item.name })}
                aria-invalid={validateLabelJob([{ item, qty }], { allowGenerate: true }).length > 0}
                className={`${inputCls} w-20! shrink-0`}
              />
            </li>
          )
        })}
      </ul>
    </>
  )
}
