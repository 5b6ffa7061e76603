/*
 * Collects a new production order and previews what it would take. The entered values live in one
 * state object; `draft` lays them over the default warehouses, and the fields, the preview and the
 * save all read from `draft`. The chosen bill and source warehouse form a question to the server,
 * whose answer gives the lines and stock for the preview. Required and missing amounts and the
 * estimated cost are then worked out on every render with the functions from `bomCost`, so they
 * follow the quantity as it is typed.
 */
import { useState } from 'react'
import type { MfgOrder } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FindInput } from '../../foundation/forms/FindInput'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, num, SAR } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { uid } from '../../foundation/text/uid'
import { rounded } from '../frame/materials'
import { listedBomCost, requiredQty } from './bomCost'
import type { ListedBom } from './jsonColumns'
import { bomName, findBoms, type SentOrder } from './manufacturingSteps'
import { manufacturingText } from './texts'

interface ProductionOrderFormProps {
  /** The latest bill in force, which the form begins with. */
  latest: ListedBom
  /**
   * May still be empty when the form opens; the first name is the default for both warehouses.
   */
  warehouses: string[]
  /**
   * Undefined when no work centre is found for the bill.
   */
  hourlyRateOf: (bom: ListedBom) => number | undefined
  /** Null when it wasn't saved, which the user was told. */
  onSave: (order: SentOrder) => Promise<MfgOrder | null>
}

/** Plans how many of a product are made, beside what that takes and whether it is there. */
export function ProductionOrderForm({ latest, warehouses, hourlyRateOf, onSave }: ProductionOrderFormProps) {
  const { lang } = useLanguage()
  // The initialiser runs once per opened form, so the id stays the same through a failed save and
  // the next try, and a later change of `latest` doesn't replace the chosen bill. The quantity is
  // kept as typed text.
  const [entered, setEntered] = useState(() => ({
    id: uid(),
    bom_id: latest.id,
    qty_planned: '1',
    notes: '',
    planned_start: todayISO(),
    due_date: '',
  }))
  // The names of the warehouses can come after the form was opened.
  const draft = { warehouse_from: warehouses[0], warehouse_to: warehouses[0], ...entered }
  const text = (key: Parameters<typeof manufacturingText>[1]) => manufacturingText(lang, key)
  // Writes only the changed keys into `entered`. A warehouse gets there only once the user picks
  // it, and from then on it wins over the default. The updater form keeps two changes in a row
  // from overwriting each other.
  const change = (changes: Partial<typeof draft>) => setEntered(current => ({ ...current, ...changes }))
  const qty = num(draft.qty_planned)

  // The warehouse is part of the question because the lines carry the stock that `missing` is
  // worked out from. With no bill chosen, null is passed in place of a question.
  const { figures } = useFigures(
    'boms_page',
    draft.bom_id ? { p_id: draft.bom_id, p_warehouse: draft.warehouse_from, p_sums: false } : null,
  )
  const bom = figures?.rows[0]
  // Empty until the bill has arrived. The component code can serve as the row's id because
  // `validateBom` refuses a bill that names a component twice.
  const needs = (bom?.lines ?? []).map(line => {
    // For a line of 3 with 10% waste, in a bill that gives 2, 5 pieces need 3 × 5 / 2 × 1.1 =
    // 8.25.
    const required = requiredQty(line, bom?.output_qty, qty)
    // With 8.25 required and 6 available, 2.25 is missing. Stock beyond the need would give a
    // negative number, so it is held at 0; rounding to three places drops the tiny remainders of
    // decimal subtraction, which would otherwise show as a shortage.
    const missing = Math.max(0, rounded(required - line.available, 3))
    return { ...line, id: line.component_code, required, missing }
  })
  // A straight share of the batch cost: a batch of 10 at 94.88 makes 5 pieces cost 47.44.
  // Undefined without a bill, which is why the preview below waits for one.
  const cost = bom && (listedBomCost(bom, hourlyRateOf(bom)).total * qty) / bom.output_qty

  // Called as a plain function instead of being rendered as a component: a component defined in
  // here would be a new type on each render, and React would rebuild the select each time.
  const warehouse = (key: 'warehouse_from' | 'warehouse_to') => (
    <select
      data-testid={key === 'warehouse_from' ? 'mo-from' : 'mo-to'}
      value={draft[key]}
      onChange={({ target }) => change({ [key]: target.value })}
      className={inputCls}
    >
      {warehouses.map(name => (
        <option key={name} value={name}>
          {shownName(name)}
        </option>
      ))}
    </select>
  )
  // On saving, the quantity goes out as a number, and blank notes or dates go out as null rather
  // than as empty text. `nameOf` knows only the bill the form began with and gives undefined for
  // any other id.
  return (
    <Form
      id="mo"
      recordName={saved => (saved as MfgOrder).number}
      saveTestId="mo-create"
      check={() => {
        // Returns the text of the first fault, or null when the order may be saved. Zero is
        // refused as well as negative quantities.
        if (qty <= 0) return text('production_qty')
        // The dates are compared as text, which works because year, month and day stand in that
        // order at fixed width. Equal dates pass, and the check is skipped when either one is
        // empty.
        return draft.due_date && draft.planned_start && draft.due_date < draft.planned_start ? text('due_wrong') : null
      }}
      onSave={() =>
        onSave({
          ...draft,
          qty_planned: qty,
          notes: draft.notes.trim() || null,
          planned_start: draft.planned_start || null,
          due_date: draft.due_date || null,
        })
      }
    >
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={text('bom')}>
          <FindInput
            required
            data-testid="mo-bom"
            value={draft.bom_id}
            find={findBoms}
            nameOf={id => (id === latest.id ? bomName(latest) : undefined)}
            onFound={bom_id => change({ bom_id })}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={text('qty_planned')}>
          <AmountInput
            required
            data-begin
            data-testid="mo-qty"
            value={draft.qty_planned}
            onText={qty_planned => change({ qty_planned })}
          />
        </FieldLabel>
        <FieldLabel label={text('wh_from')}>{warehouse('warehouse_from')}</FieldLabel>
        <FieldLabel label={text('wh_to')}>{warehouse('warehouse_to')}</FieldLabel>
        <FieldLabel label={text('start_date')}>
          <DateInput value={draft.planned_start} onChange={({ target }) => change({ planned_start: target.value })} />
        </FieldLabel>
        <FieldLabel label={text('due')}>
          <DateInput
            data-testid="mo-due"
            value={draft.due_date}
            onChange={({ target }) => change({ due_date: target.value })}
          />
        </FieldLabel>
      </div>
      <FieldLabel label={text('notes')}>
        <textarea
          rows={2}
          value={draft.notes}
          onChange={({ target }) => change({ notes: target.value })}
          className={inputCls}
        />
      </FieldLabel>
      {bom && qty > 0 && (
        <section data-testid="mo-preview" className="grid gap-2">
          <h3 className="font-medium text-slate-600 text-sm">
            {text('requirements')} — {text('est_cost')}: <bdi>{SAR(cost)}</bdi>
          </h3>
          <DataTable noSort cols={needColumns(lang)} rows={needs} />
        </section>
      )}
    </Form>
  )
}

/**
 * A line of the bill as the preview shows it, with both amounts worked out for the entered
 * quantity.
 */
type Need = ListedBom['lines'][number] & { required: number; missing: number }

const needColumns = (lang: Lang): ReportColumn<Need>[] => [
  {
    key: 'component_name',
    label: manufacturingText(lang, 'component'),
    strong: true,
    // Falls back to the code where the component has no name.
    text: ({ component_name, component_code }) => component_name || component_code,
  },
  quantityColumn('required', manufacturingText(lang, 'required')),
  quantityColumn('available', manufacturingText(lang, 'available')),
  {
    key: 'missing',
    label: manufacturingText(lang, 'missing'),
    // The plain wording of the cell; `render` below repeats it with colour, so a change to one
    // belongs in both.
    text: ({ missing }) =>
      missing > 0 ? `${manufacturingText(lang, 'short')} ${formatInt(missing)}` : manufacturingText(lang, 'enough'),
    render: ({ missing }) => (
      <span className={missing > 0 ? 'font-semibold text-rose-700' : 'text-emerald-700'}>
        {missing > 0 ? `${manufacturingText(lang, 'short')} ${formatInt(missing)}` : manufacturingText(lang, 'enough')}
      </span>
    ),
  },
]
