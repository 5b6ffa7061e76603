import type { HoldingLink, Stakeholder, StakeholderShare } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'
import { num } from '../../foundation/text/numbers'
import { shareAsOf } from '../shares'

export const LINK_STATUSES: StatusTable<HoldingLink['status']> = {
  requested: { ar: 'بانتظار المالك', en: 'Awaiting platform owner', tone: 'warn', next: ['forwarded', 'rejected'] },
  forwarded: {
    ar: 'بانتظار اعتماد الشريك الرئيسي',
    en: 'Awaiting main partner',
    tone: 'warn',
    next: ['active', 'rejected'],
  },
  active: { ar: 'مفعّل', en: 'Active', tone: 'good', next: ['suspended', 'revoked'] },
  suspended: { ar: 'موقوف', en: 'Suspended', tone: 'warn', next: ['active', 'revoked'] },
  revoked: { ar: 'ملغى', en: 'Revoked', tone: 'risk', next: [] },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk', next: [] },
}

/** The file that carries a manual transfer. Whatever else the server put into it goes back as it is. */
export interface LinkPackage {
  link_id: string
  seq: number
  payload_text: string
}

/** A package out of a file's text; null for anything else. */
export function readLinkPackage(text: string): LinkPackage | null {
  try {
    const read: Partial<LinkPackage> | null = JSON.parse(text)
    const isPackage = Boolean(read?.link_id) && (read?.seq ?? null) !== null && typeof read?.payload_text === 'string'
    return isPackage ? (read as LinkPackage) : null
  } catch {
    return null
  }
}

export const packageFileName = (linkId: string, seq: number): string => `stk-link-${linkId.slice(0, 8)}-${seq}.json`

/** The SHA-256 of a file, as 64 hex digits. */
export async function sha256Hex(file: Blob): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', await file.arrayBuffer())
  return [...new Uint8Array(digest)].map(byte => byte.toString(16).padStart(2, '0')).join('')
}

const OWNING: readonly Stakeholder['kind'][] = ['owner', 'partner', 'shareholder', 'investor']

/** Who approves for a company: the largest owner by now, never the holding itself. */
export function pickMainPartner(
  parties: readonly Stakeholder[],
  shares: readonly StakeholderShare[],
  date: string,
  excludedRegister = '',
): Stakeholder | undefined {
  const ownership = ({ id }: Stakeholder) => num(shareAsOf(shares, id, date)?.ownership_pct)
  return parties
    .filter(
      ({ active, exit_on, kind, cr_no }) =>
        active && !exit_on && OWNING.includes(kind) && !(excludedRegister && cr_no === excludedRegister),
    )
    .reduce<Stakeholder | undefined>(
      (first, party) => (first && ownership(first) >= ownership(party) ? first : party),
      undefined,
    )
}

/** The holding among a company's stakeholders, if it has a share of the profit. */
export const findHoldingParty = (
  parties: readonly Stakeholder[],
  shares: readonly StakeholderShare[],
  register: string,
  date: string,
): Stakeholder | undefined =>
  parties.find(
    ({ id, active, cr_no }) =>
      active && Boolean(cr_no) && cr_no === register && num(shareAsOf(shares, id, date)?.profit_pct) > 0,
  )
