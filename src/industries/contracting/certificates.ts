import type { BoqItem, ProgressCertificate } from '../../foundation/backend/schema'
import { percentOf } from '../../foundation/charts/series'
import { roundQty } from '../../foundation/stock'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { VAT_FRACTION } from '../../foundation/tax/vatRate'
import { num } from '../../foundation/text/numbers'
import type { CertificateLine, ContractSums } from './jsonColumns'

// What certificates claim of a contract. The server works all of it out again when one is saved or approved.

/** What an item costs, before VAT. */
export const itemAmount = ({ qty, unit_price }: Pick<BoqItem, 'qty' | 'unit_price'>): number =>
  num(qty) * num(unit_price)

type Claim = Pick<ProgressCertificate, 'id' | 'project_id' | 'no' | 'status' | 'lines'>

/** Drafts claim nothing yet. */
const countedCertificate = ({ status }: Claim): boolean => status === 'approved' || status === 'paid'

/** How much of an item certificates claim, whichever is left out. */
export function certifiedQty(item: string, certificates: readonly Claim[], without?: string): number {
  let qty = 0
  for (const certificate of certificates) {
    if (!countedCertificate(certificate) || certificate.id === without) continue
    for (const { boq_id, this_qty } of certificate.lines) if (boq_id === item) qty += num(this_qty)
  }
  return roundQty(qty)
}

/** How much of the advance payment certificates took back, whichever is left out. */
export const recoveredAdvance = (certificates: readonly ProgressCertificate[], without: string): number =>
  certificates
    .filter(certificate => countedCertificate(certificate) && certificate.id !== without)
    .reduce((sum, { advance_recovery }) => sum + num(advance_recovery), 0)

export const remainingQty = (item: BoqItem, certificates: readonly Claim[], without?: string): number =>
  Math.max(0, roundQty(num(item.qty) - certifiedQty(item.id, certificates, without)))

export const nextCertificateNo = (certificates: readonly Claim[]): number =>
  1 + Math.max(0, ...certificates.map(({ no }) => num(no)))

/** The lines of a certificate, from what was typed beside each item. */
export const certificateLines = (items: readonly BoqItem[], done: Record<string, unknown>): CertificateLine[] =>
  items
    .filter(({ id }) => num(done[id]) > 0)
    .map(({ id, code, description, unit, unit_price }) => ({
      boq_id: id,
      code,
      description,
      unit: unit || null,
      unit_price: num(unit_price),
      this_qty: roundQty(num(done[id])),
    }))

/** What a certificate comes to. Its retention is held back of the work before VAT. */
export function certificateTotals(
  lines: readonly Pick<CertificateLine, 'this_qty' | 'unit_price'>[],
  retentionPct: unknown = 0,
  advanceRecovery: unknown = 0,
) {
  const gross = toHalalas(lines.reduce((sum, { this_qty, unit_price }) => sum + num(this_qty) * num(unit_price), 0))
  const vat = toHalalas(fromHalalas(gross) * VAT_FRACTION)
  const retention = toHalalas((fromHalalas(gross) * num(retentionPct)) / 100)
  const net = gross + vat - retention - toHalalas(advanceRecovery)
  return {
    gross: fromHalalas(gross),
    vat: fromHalalas(vat),
    retention: fromHalalas(retention),
    net: fromHalalas(net),
  }
}

/** Whether a draft was saved before the contract's prices were changed. It keeps its own until it is saved again. */
export const hasOldPrices = ({ lines }: Pick<Claim, 'lines'>, items: readonly BoqItem[]): boolean =>
  lines.some(({ boq_id, unit_price }) => {
    const item = items.find(({ id }) => id === boq_id)
    return item !== undefined && num(item.unit_price) !== num(unit_price)
  })

export type CertificateError =
  'empty' | 'bad_retention' | 'bad_advance' | 'unknown_item' | 'bad_line' | 'exceeds_boq' | 'net_negative'

export interface CertificateFault {
  error: CertificateError
  /** Of the item that is at fault. */
  code?: string
}

/** The first thing that is wrong with a certificate, beside the contract and its other certificates. */
export function validateCertificate(
  certificate: Pick<ProgressCertificate, 'id' | 'lines' | 'retention_pct' | 'advance_recovery'>,
  items: readonly BoqItem[],
  certificates: readonly Claim[],
): CertificateFault | null {
  const { id, lines, retention_pct, advance_recovery } = certificate
  if (lines.length === 0) return { error: 'empty' }
  if (!(retention_pct >= 0 && retention_pct <= 100)) return { error: 'bad_retention' }
  if (advance_recovery < 0) return { error: 'bad_advance' }
  for (const { boq_id, code, this_qty } of lines) {
    const item = items.find(one => one.id === boq_id)
    if (!item) return { error: 'unknown_item', code }
    if (!(this_qty > 0)) return { error: 'bad_line', code }
    if (this_qty > remainingQty(item, certificates, id)) return { error: 'exceeds_boq', code: item.code }
  }
  return certificateTotals(lines, retention_pct, advance_recovery).net < 0 ? { error: 'net_negative' } : null
}

/** How much of a contract is certified, in percent. It can be more than all of it, once prices were lowered. */
export const certifiedPct = ({ certified, contract }: Pick<ContractSums, 'certified' | 'contract'>): number =>
  percentOf(certified, contract) ?? 0

const SUMS = ['contract', 'certificates', 'certified', 'retentionHeld', 'receivable', 'collected'] as const

/** What several contracts come to. */
export const contractSummary = (projects: readonly ContractSums[]): ContractSums =>
  Object.fromEntries(SUMS.map(key => [key, projects.reduce((sum, project) => sum + project[key], 0)])) as Record<
    (typeof SUMS)[number],
    number
  >
