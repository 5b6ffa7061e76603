/*
 * Holds the calls by which the manufacturing screens read and change bills, work centres and
 * production orders on the server. Lists are read through page sources, while each change is a
 * remote procedure whose answer goes through `takeStep`. Most changes are wrapped in
 * `untilAnswered` or, for a copy, `untilMade`; the two saves are sent directly. Starting an order
 * is the only change that may come back with a question instead of a result, and it is then called
 * a second time with the answer.
 */
import { supabase } from '../../foundation/backend/client'
import { untilAnswered, untilMade } from '../../foundation/backend/lostAnswers'
import type { MfgBom, MfgOrder } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { createTableSource } from '../../foundation/backend/tableSource'
import type { Found } from '../../foundation/forms/FindInput'
import { typingPause } from '../../foundation/forms/typingPause'
import type { ListQuestion } from '../../foundation/lists/pages/useRegisterPages'
import { storedLang } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { foundByCounts } from '../../inventory/foundByCounts'
import { takeStep } from '../frame/stockSteps'
import type { BomHead, BomLine } from './bomCost'
import { manufacturingText } from './texts'

export const workCentres = createTableSource('mfg_work_centers', { orderBy: 'code', ascending: true })

/** The orders that a figure of the board counts. */
export type ProductionList = 'open' | 'in_progress' | 'late' | 'month' | 'completed'

export const bomPages = pagesOf<'boms_page', ListQuestion>('boms_page')
export const orderPages = pagesOf<'production_orders_page', ListQuestion>('production_orders_page')
/**
 * Reads the same procedure as `orderPages`, but turns the name of a figure's list into `p_list`,
 * so the records come from the server's own idea of that list.
 */
export const countedOrders = pagesOf('production_orders_page', ({ list }: { list: ProductionList }) => ({
  p_list: list,
}))

/**
 * The product's name, or its code where the name is empty, followed by the version, such as `v3`.
 * The two parts are wrapped separately because a name and a version can run in different
 * directions.
 */
export const bomName = ({ product_name, product_code, version }: MfgBom): string =>
  `${apart(product_name || product_code)} ${ltr(`v${version}`)}`

/** The bills in force whose product holds what was typed. */
export async function findBoms(text: string, signal: AbortSignal): Promise<Found[]> {
  // When the pause doesn't end in a yes, the search stops here with no suggestions and the server
  // isn't asked.
  if (!(await typingPause(text, signal))) return []
  // Empty text is sent as null. At most 8 bills in force come back, and an answer without data
  // gives an empty list.
  const { data } = await supabase.rpc('boms_page', { p_q: text || null, p_active: true, p_limit: 8, p_sums: false })
  return (data?.rows ?? []).map(bom => ({ value: bom.id, label: bomName(bom) }))
}

export interface SentBom extends BomHead, Pick<MfgBom, 'id' | 'product_code' | 'work_center_id' | 'edition'> {
  lines: BomLine[]
}

export const saveBom = async (bom: SentBom, activate: boolean) =>
  takeStep(await supabase.rpc('save_bom', { p_bom: { ...bom }, p_activate: activate }))

export const moveBom = async ({ id }: MfgBom, status: MfgBom['status']) =>
  takeStep(await untilAnswered(() => supabase.rpc('move_bom', { p_id: id, p_status: status })))

/**
 * `untilMade` supplies the `p_copy` that goes with each call, next to the id of the bill being
 * copied.
 */
export const copyBom = async ({ id }: MfgBom) =>
  takeStep(await untilMade(id, p_copy => supabase.rpc('copy_bom', { p_id: id, p_copy })))

/** False when it is still there, as by the same for orders. */
export async function deleteBom({ id }: MfgBom): Promise<boolean> {
  const answer = await untilAnswered(() => supabase.rpc('delete_bom', { p_id: id }))
  takeStep(answer)
  // The result is read from the answer's error itself, as `takeStep` is called here only for what
  // it does with the answer.
  return !answer.error
}

/**
 * The fields of an order that the form may set; status, costs and results are not among them.
 */
export type SentOrder = Pick<
  MfgOrder,
  'id' | 'bom_id' | 'qty_planned' | 'warehouse_from' | 'warehouse_to' | 'planned_start' | 'due_date' | 'notes'
>

export const saveProductionOrder = async (order: SentOrder) =>
  takeStep(await supabase.rpc('save_production_order', { p_order: { ...order } }))

/** Takes the materials and begins. Where a count found some missing, it asks first whether they were used by then (`counted`). */
export async function startProduction({ id }: MfgOrder, counted?: boolean) {
  // Only undefined leads to the question. False is an answer too and goes straight on to the
  // start, so this must not become a plain truth test.
  if (counted === undefined) {
    const { data } = await untilAnswered(() => supabase.rpc('counted_materials', { p_order: id }))
    const asked = foundByCounts(data, manufacturingText(storedLang(), 'found_missing'))
    // Returns the question in place of a result and starts nothing; the caller tells the two apart
    // with `isAskedAgain`.
    if (asked) return asked
  }
  // Reached with the user's answer, or with `counted` still undefined when there was nothing to
  // ask.
  return takeStep(await untilAnswered(() => supabase.rpc('start_production', { p_id: id, p_counted: counted })))
}

export const finishProduction = async ({ id }: MfgOrder, good: number, scrap: number, hours: number) =>
  takeStep(
    await untilAnswered(() =>
      supabase.rpc('finish_production', { p_id: id, p_good: good, p_scrap: scrap, p_hours: hours }),
    ),
  )

export const cancelProduction = async ({ id }: MfgOrder) =>
  takeStep(await untilAnswered(() => supabase.rpc('cancel_production', { p_id: id })))

export async function deleteProductionOrder({ id }: MfgOrder): Promise<boolean> {
  const answer = await untilAnswered(() => supabase.rpc('delete_production_order', { p_id: id }))
  takeStep(answer)
  // True only when the server reported no error, so the list can tell a deleted order from one
  // that is still there.
  return !answer.error
}
