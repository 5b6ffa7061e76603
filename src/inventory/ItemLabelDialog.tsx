import { Printer } from 'lucide-react'
import { useState } from 'react'
import type { InventoryItem } from '../foundation/backend/schema'
import { barcodeFormat } from '../foundation/barcodes/barcodes'
import { LabelCountField } from '../foundation/barcodes/LabelCountField'
import { LabelTemplateField } from '../foundation/barcodes/LabelTemplateField'
import { DEFAULT_LABEL_TEMPLATE, type LabelLine, labelJobTotal, validateLabelJob } from '../foundation/barcodes/labels'
import { labelText } from '../foundation/barcodes/labelTexts'
import { useNewBarcodes } from '../foundation/barcodes/useNewBarcodes'
import { CheckField } from '../foundation/forms/CheckField'
import { failureReason } from '../foundation/forms/saveMessages'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { EmptyNote } from '../foundation/kit/notices/EmptyNote'
import { Notice } from '../foundation/kit/notices/Notice'
import { showToast } from '../foundation/kit/notices/toasts'
import { dialogBarCls, primaryBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { printHtmlInFrame } from '../foundation/paper/printFrame'
import { fillCounts } from '../foundation/text/fillCounts'
import { useLanguage } from '../foundation/text/language'
import { formatInt } from '../foundation/text/numbers'

const MOST_ITEMS = 60

interface ItemLabelDialogProps {
  open: boolean
  onClose: () => void
  items: InventoryItem[]
  allItems: InventoryItem[]
  /** They weren't read yet, and with them the barcodes that are taken. */
  unread?: boolean
  business?: string
  /** Stores a code made here; true when it was saved. */
  onSaveBarcode: (itemId: string, barcode: string) => Promise<boolean>
}

/** Prints barcode labels for items, and gives a barcode to those that have none. */
export function ItemLabelDialog(props: ItemLabelDialogProps) {
  const { open, onClose, items, allItems, unread, business, onSaveBarcode } = props
  const { lang, dir } = useLanguage()
  const [templateId, setTemplateId] = useState(DEFAULT_LABEL_TEMPLATE)
  const [showPrice, setShowPrice] = useState(true)
  const [counts, setCounts] = useState<Record<string, string>>({})
  const [busy, setBusy] = useState(false)
  const giveBarcodes = useNewBarcodes(allItems, onSaveBarcode)

  const lines = items.slice(0, MOST_ITEMS).map(item => ({
    // With the barcode that it has by now.
    item: allItems.find(({ id }) => id === item.id) ?? item,
    qty: counts[item.id] ?? '1',
  }))
  const printable = lines.filter(({ item }) => barcodeFormat(item.barcode))
  const missing = lines.filter(({ item }) => !barcodeFormat(item.barcode)).map(({ item }) => item.id)
  const text = (key: Parameters<typeof labelText>[1], values: Record<string, string> = {}) =>
    fillCounts(labelText(lang, key), values)

  async function createCodes() {
    setBusy(true)
    const created = await giveBarcodes(missing)
    setBusy(false)
    // Whoever saves them tells what failed.
    if (created === missing.length) showToast(text('created'), 'success')
  }

  async function print() {
    setBusy(true)
    try {
      const { labelDocument } = await import('../foundation/barcodes/labelDocument')
      printHtmlInFrame(labelDocument(printable, templateId, { showPrice, showCode: true, business }, dir))
    } catch (error) {
      showToast(failureReason(error))
    }
    setBusy(false)
  }

  return (
    <Modal open={open} wide title={text('title')} onClose={onClose}>
      <div data-testid="item-label-modal">
        <div className="flex flex-wrap gap-x-6">
          <LabelTemplateField
            testId="item-label-tpl"
            value={templateId}
            onChange={setTemplateId}
            className="grow basis-60 sm:max-w-xs"
          />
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
                disabled={busy || unread}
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
        {lines.map(line => {
          const { item } = line
          const isValid = Boolean(barcodeFormat(item.barcode))
          return (
            <li key={item.id} className="flex items-center gap-4 py-2">
              <div className="min-w-0 grow break-words text-sm">
                <bdi className="font-medium text-slate-900">{item.name}</bdi>
                <div className={isValid ? 'text-slate-600' : 'text-rose-700'}>
                  {item.barcode ? <bdi dir="ltr">{item.barcode}</bdi> : labelText(lang, 'no_barcode')}
                </div>
              </div>
              <LabelCountField line={line} onCount={onCount} testId="item-label-qty" />
            </li>
          )
        })}
      </ul>
    </>
  )
}
