/*
 * Lets the user choose items, set a count for each, give barcodes to those that lack one, and
 * print the labels. What is chosen is kept as ids and counts; on each render these are joined with
 * the current items, and the missing barcodes, errors, total and preview all follow from that. A
 * barcode saved through the shared table therefore reaches the chosen lines by itself. Printing
 * builds the document from the same lines, records the command for the device, and then writes the
 * job to the log.
 */
import { Printer } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import type { CompanySettings, InventoryItem } from '../../../foundation/backend/schema'
import { useSharedTable } from '../../../foundation/backend/sharedTables'
import { barcodeFormat, isStoreEan13 } from '../../../foundation/barcodes/barcodes'
import { LabelTemplateField } from '../../../foundation/barcodes/LabelTemplateField'
import { labelDocument } from '../../../foundation/barcodes/labelDocument'
import {
  DEFAULT_LABEL_TEMPLATE,
  labelJobTotal,
  labelTemplate,
  MAX_LABELS_PER_JOB,
  validateLabelJob,
} from '../../../foundation/barcodes/labels'
import { useNewBarcodes } from '../../../foundation/barcodes/useNewBarcodes'
import { CheckField } from '../../../foundation/forms/CheckField'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../../foundation/kit/screens/ScreenLoading'
import { cardCls, primaryBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { printHtmlInFrame } from '../../../foundation/paper/printFrame'
import { fillCounts } from '../../../foundation/text/fillCounts'
import { useLanguage } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { formatInt, num, textOf } from '../../../foundation/text/numbers'
import { useTravellingStock } from '../../../inventory/transfers/useTravellingStock'
import { changeDevice } from '../../devices/posDevices'
import { ChosenItems } from './ChosenItems'
import { ItemChoice } from './ItemChoice'
import { LabelJobs } from './LabelJobs'
import { LabelPreview } from './LabelPreview'
import { labelPanelText } from './texts'
import { useLabelLog } from './useLabelLog'

interface BarcodeLabelPanelProps {
  /** Who prints, for the log. */
  actor: string
  settings: Partial<CompanySettings> | null
}

async function saveBarcode(p_item: string, p_barcode: string): Promise<InventoryItem> {
  const { data, error } = await supabase.rpc('give_barcode', { p_item, p_barcode })
  // Supabase hands an error back in its result, so it is thrown here for changeRow to notice.
  if (error) throw error
  return data
}

/** Prints barcode labels for items of a warehouse, and writes down which. */
export function BarcodeLabelPanel({ actor, settings }: BarcodeLabelPanelProps) {
  const { lang, dir } = useLanguage()
  const { rows, early, loading, connected, refresh, changeRow } = useSharedTable('inventory')
  // `early` holds the first items while the rest are loading. They can be chosen and printed
  // already, but new barcodes have to wait.
  const partial = early.length > 0
  const items = partial ? early : rows
  const { travelling } = useTravellingStock(items, !loading)
  const log = useLabelLog()
  // Empty means all warehouses. It is kept here because both the choice of items and the log need
  // it.
  const [warehouse, setWarehouse] = useState('')
  // The count stays as typed, so that an empty field or 2.5 can stand there and be reported
  // instead of being changed under the user's hands.
  const [chosen, setChosen] = useState<{ id: string; qty: string }[]>([])
  const [templateId, setTemplateId] = useState(DEFAULT_LABEL_TEMPLATE)
  const [showPrice, setShowPrice] = useState(true)
  const [showCode, setShowCode] = useState(false)
  // Shared by generating and printing, so neither can start while the other runs.
  const [busy, setBusy] = useState(false)
  // Null from changeRow counts as not saved, and such an item is left out of the number that is
  // reported at the end.
  const giveBarcodes = useNewBarcodes(
    items,
    async (id, barcode) => (await changeRow(() => saveBarcode(id, barcode))) !== null,
  )

  // With tens of thousands of items, looking each line up in a map spares a search through the
  // whole list on every render.
  const itemOf = useMemo(() => new Map(items.map(item => [item.id, item])), [items])
  // A chosen id with no item at present gives no line, so it is neither counted nor printed. It
  // stays in `chosen` and shows again if the item comes back.
  const lines = chosen.flatMap(({ id, qty }) => {
    const item = itemOf.get(id)
    return item ? [{ item, qty }] : []
  })
  // The format is tested, not just whether there is a text, so an invalid barcode counts as
  // missing too.
  const missing = lines.filter(({ item }) => !barcodeFormat(item.barcode)).map(({ item }) => item.id)
  // Any error keeps the print button disabled, so `print` can rely on valid lines.
  const errors = validateLabelJob(lines)
  const total = labelJobTotal(lines)
  // Preview and printed page take the same object, so they can't differ in what they show.
  const look = { showPrice, showCode, business: settings?.company_name ?? '' }
  const text = (key: Parameters<typeof labelPanelText>[1], values: Record<string, string> = {}) =>
    fillCounts(labelPanelText(lang, key), values)

  function choose({ id }: InventoryItem, qty: number) {
    // An id may stand in the list only once: changing and removing a line go by it, and the rows
    // use it as their key.
    if (chosen.some(line => line.id === id)) return
    // Stock can be a fraction or nothing, but a label can't: 3.7 becomes 3, and 0 becomes 1.
    setChosen([...chosen, { id, qty: String(Math.max(1, Math.floor(qty))) }])
  }

  async function generate() {
    if (!window.confirm(text('confirm_generate', { count: formatInt(missing.length) }))) return
    setBusy(true)
    const count = await giveBarcodes(missing)
    setBusy(false)
    // If nothing was saved there is no success to report; the items left without a barcode remain
    // listed as missing.
    if (count > 0) showToast(text('generated', { count: formatInt(count) }), 'success')
  }

  async function print() {
    setBusy(true)
    // Printing comes before the log, so a log that isn't there or fails doesn't hold up the
    // labels.
    printHtmlInFrame(labelDocument(lines, templateId, look, dir))
    // Records that the command was sent and which template was used; whether labels came out isn't
    // known here.
    changeDevice('label', { template: templateId, result: 'command_sent', testedAt: new Date().toISOString() })
    // The lines are written out with name, barcode and count as they were printed. With no
    // warehouse chosen null is stored, and a typed count such as "3" becomes a number.
    const isLogged = await log.add({
      operator: actor,
      warehouse: warehouse || null,
      template: labelTemplate(templateId).id,
      total_labels: total,
      items: lines.map(({ item, qty }) => ({
        code: textOf(item.code),
        name: item.name,
        barcode: textOf(item.barcode),
        qty: num(qty),
      })),
      outcome: 'sent_to_print',
    })
    setBusy(false)
    // The labels are on their way in either case; the message differs so that nobody believes in a
    // log entry that wasn't made.
    if (isLogged) showToast(text('printed'), 'info')
    else showToast(text('not_logged'))
  }

  // These screens stand in only while there are no items; once some are there, a lost connection
  // doesn't take the panel away. They come after the hooks, which React needs to run in the same
  // order on each render.
  if (items.length === 0 && !connected) return <NotLoaded id="label" onRetry={refresh} />
  if (items.length === 0 && loading) return <ScreenLoading />

  return (
    <div data-testid="label-panel" className="grid items-start gap-4 lg:grid-cols-2">
      {log.exists === false && (
        <Notice tone="info" testId="label-not-enabled" className="lg:col-span-2">
          {text('log_not_enabled')} <b dir="ltr">20261030300000_pos_cashier_labels.sql</b>. {text('printing_works')}
        </Notice>
      )}

      <Box title={text('items_title')}>
        <ItemChoice
          items={items}
          travelling={travelling}
          partial={partial}
          warehouse={warehouse}
          onWarehouse={setWarehouse}
          chosen={new Set(chosen.map(({ id }) => id))}
          onChoose={choose}
        />
      </Box>

      <div className="grid min-w-0 gap-4">
        <Box title={text('lines_title')}>
          <ChosenItems
            lines={lines}
            onCount={(id, qty) => setChosen(chosen.map(line => (line.id === id ? { id, qty } : line)))}
            onRemove={id => setChosen(chosen.filter(line => line.id !== id))}
          />
          {missing.length > 0 && (
            <Notice
              tone="warn"
              testId="label-missing"
              className="mt-3 flex-wrap"
              action={
                <button
                  type="button"
                  data-testid="label-generate"
                  // Until all items are there it isn't known which codes are taken.
                  disabled={busy || partial}
                  onClick={generate}
                  className={secondaryBtnCls}
                >
                  {text('generate')}
                </button>
              }
            >
              {text('missing', { count: formatInt(missing.length) })}
            </Notice>
          )}
          {lines.some(({ item }) => isStoreEan13(textOf(item.barcode).trim())) && (
            <p className="mt-3 text-slate-600 text-sm">{text('store_codes')}</p>
          )}
          <div className="mt-4 flex flex-wrap gap-x-6">
            <LabelTemplateField
              testId="label-tpl"
              value={templateId}
              onChange={setTemplateId}
              className="mb-0! grow basis-48"
            />
            <div className="flex gap-6 self-end">
              <CheckField label={text('price')} checked={showPrice} onChange={setShowPrice} />
              <CheckField label={text('code')} checked={showCode} onChange={setShowCode} />
            </div>
          </div>
        </Box>

        <Box title={text('preview')}>
          <LabelPreview item={lines.at(0)?.item} templateId={templateId} look={look} />
          <div className="mt-4 flex flex-wrap items-center justify-between gap-3 border-slate-200 border-t pt-4">
            <p className="text-slate-700 text-sm">
              {text('total')}:{' '}
              <b data-testid="label-total" className="text-base text-slate-900">
                {formatInt(total)}
              </b>
            </p>
            <button
              type="button"
              data-testid="label-print"
              disabled={busy || errors.length > 0}
              onClick={print}
              className={primaryBtnCls}
            >
              <Printer aria-hidden className="size-4" />
              {text('print')}
            </button>
          </div>
          <ul className="mt-2 max-h-32 overflow-y-auto text-sm">
            {errors.map(error => {
              // An error is a kind, with the item's code after a colon where there is one:
              // `nobarcode:pen` gives 'nobarcode' and 'pen', while `empty` gives an empty code.
              // The s flag lets a code contain line breaks.
              const [, kind, code] = /^(empty|toomany|qty|nobarcode):?(.*)$/s.exec(error) ?? []
              const key = kind as 'empty' | 'toomany' | 'qty' | 'nobarcode'
              return (
                <li key={error} className={key === 'empty' ? 'text-slate-600' : 'text-rose-700'}>
                  {text(key, { code: ltr(code), most: String(MAX_LABELS_PER_JOB) })}
                </li>
              )
            })}
          </ul>
        </Box>
      </div>

      {log.exists && (
        <section data-testid="label-jobs" className={`${cardCls} min-w-0 lg:col-span-2`}>
          <h2 className="px-4 py-3 font-semibold text-slate-900">{text('log')}</h2>
          <LabelJobs jobs={log.jobs} state={log.state} />
        </section>
      )}
    </div>
  )
}

/**
 * By default a grid column grows with its widest content; min-w-0 lets the box shrink, so that
 * long names wrap.
 */
const Box = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={`${cardCls} min-w-0 p-4`}>
    <h2 className="mb-3 font-semibold text-slate-900">{title}</h2>
    {children}
  </section>
)
