import type { MfgBom, MfgBomLine } from '../../foundation/backend/schema'
import { num } from '../../foundation/text/numbers'
import { rounded } from '../frame/materials'
import type { ListedBom } from './jsonColumns'

type Figure = number | string | null | undefined

/** What the form holds of a line, or the list. */
export interface BomLine {
  component_code: MfgBomLine['component_code']
  qty: Figure
  waste_pct: Figure
}

export interface BomHead {
  output_qty: Figure
  labor_minutes: Figure
  overhead_pct: Figure
}

/** How much of a component so many pieces need, waste included. `start_production` takes the same. */
export const requiredQty = (line: BomLine, output: Figure, pieces: Figure): number =>
  rounded(((num(line.qty) * num(pieces)) / (num(output) || 1)) * (1 + num(line.waste_pct) / 100), 3)

/** What one batch costs, and a piece of it, at today's prices. */
export function bomCost(bom: BomHead, lines: readonly BomLine[], costOf: (code: string) => number, hourlyRate: Figure) {
  const batch = num(bom.output_qty) || 1
  const needed = lines.filter(({ component_code }) => component_code.trim())
  const material = rounded(
    needed.reduce((sum, line) => sum + requiredQty(line, batch, batch) * costOf(line.component_code), 0),
    2,
  )
  const labor = rounded((num(bom.labor_minutes) / 60) * num(hourlyRate), 2)
  const overhead = rounded(((material + labor) * num(bom.overhead_pct)) / 100, 2)
  const total = rounded(material + labor + overhead, 2)
  return { material, labor, overhead, total, unit: rounded(total / batch, 4) }
}

/** The same of a bill as its list has it. */
export function listedBomCost(bom: ListedBom, hourlyRate: Figure) {
  const costs = new Map(bom.lines.map(({ component_code, unit_cost }) => [component_code, unit_cost]))
  return bomCost(bom, bom.lines, code => costs.get(code) ?? 0, hourlyRate)
}

/** What is wrong with a bill, as the page can tell it; loops are found by the server. */
export function validateBom(bom: BomHead & Pick<MfgBom, 'product_code'>, lines: readonly BomLine[]) {
  const codes = lines.map(({ component_code }) => component_code.trim()).filter(Boolean)
  const used = lines.filter(({ component_code }) => component_code.trim())
  if (!bom.product_code.trim()) return 'product_required'
  if (num(bom.output_qty) <= 0) return 'bom_output'
  if (num(bom.labor_minutes) < 0 || num(bom.overhead_pct) < 0 || num(bom.overhead_pct) > 500) return 'bad_cost'
  if (used.length === 0) return 'bom_empty'
  if (used.some(({ qty, waste_pct }) => num(qty) <= 0 || num(waste_pct) < 0 || num(waste_pct) > 100)) {
    return 'bad_component'
  }
  if (codes.includes(bom.product_code)) return 'bom_self'
  if (new Set(codes).size < codes.length) return 'bom_twice'
  return null
}
