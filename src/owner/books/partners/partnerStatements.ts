import type { PartnerLedgerEntry, PlatformPartner, PlatformProfitPeriod } from '../../../foundation/backend/schema'
import type { StatusTable } from '../../../foundation/records/statuses'
import type { Bilingual } from '../../../foundation/text/language'
import { roundCents } from '../../../foundation/text/numbers'
import { newestFirst } from '../../../foundation/text/order'

export const PARTNER_ENTRY_KINDS: Record<PartnerLedgerEntry['kind'], Required<Bilingual>> = {
  profit_share: { ar: 'حصة أرباح', en: 'Profit share' },
  withdrawal: { ar: 'سحب', en: 'Withdrawal' },
  contribution: { ar: 'إيداع / مساهمة', en: 'Contribution' },
  adjustment: { ar: 'تسوية', en: 'Adjustment' },
}

export const PERIOD_STATUSES: StatusTable<PlatformProfitPeriod['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'warn' },
  closed: { ar: 'مغلقة', en: 'Closed', tone: 'good' },
}

/** The partners as they are listed everywhere. */
export const inPartnerOrder = (partners: readonly PlatformPartner[]): PlatformPartner[] =>
  partners.toSorted((a, b) => a.sort - b.sort || newestFirst(b.created_at, a.created_at))

export const activeShareTotal = (partners: readonly PlatformPartner[]): number =>
  roundCents(partners.reduce((sum, { active, share_percent }) => sum + (active ? share_percent : 0), 0))

/** Whether a profit can be shared. The server holds it as well. */
export const sharesComplete = (partners: readonly PlatformPartner[]): boolean => activeShareTotal(partners) === 100

/** A partner's account: each movement with what they are owed after it, and what each kind comes to. */
export function partnerStatement(entries: readonly PartnerLedgerEntry[], partnerId: string) {
  const own = entries
    .filter(({ partner_id }) => partner_id === partnerId)
    .sort((a, b) => newestFirst(b.entry_date, a.entry_date) || newestFirst(b.created_at, a.created_at))
  let balance = 0
  const rows = own.map(entry => {
    balance = roundCents(balance + entry.amount)
    return { ...entry, balance }
  })
  const sumOf = (kind: PartnerLedgerEntry['kind']) =>
    roundCents(own.reduce((sum, entry) => sum + (entry.kind === kind ? entry.amount : 0), 0))
  return {
    rows,
    closing: balance,
    shares: sumOf('profit_share'),
    withdrawals: sumOf('withdrawal'),
    contributions: sumOf('contribution'),
    adjustments: sumOf('adjustment'),
  }
}

export const partnerStatements = (partners: readonly PlatformPartner[], entries: readonly PartnerLedgerEntry[]) =>
  partners.map(partner => ({ partner, ...partnerStatement(entries, partner.id) }))
