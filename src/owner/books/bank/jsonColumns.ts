import type { PlatformBankLine, PlatformExpense, PlatformRevenue } from '../../../foundation/backend/schema'
import type { ListedInvoice } from '../jsonColumns'
import type { StatementColumnMapping } from './readStatement'

/** A payment or an expense, as a line names it. */
export interface BookEntry {
  id: string
  date: string
  amount: number
  /** Who paid, or was paid. */
  name: string | null
}

export interface ListedLine extends PlatformBankLine {
  /** What it was matched with; null as long as it isn't, or when that was deleted. */
  entry: BookEntry | null
  fee_booked: boolean
}

/** What a statement comes to. */
export interface ReconciliationSummary {
  from: string | null
  to: string | null
  total: number
  matched: number
  unmatchedIn: number
  /** 0 or less. */
  unmatchedOut: number
  /** Entries of its days that none of its lines is. */
  offStatement: number
}

export type OpenLine = Pick<PlatformBankLine, 'id' | 'line_date' | 'amount' | 'reference' | 'description'>

/** Open lines, and the free entries that they could be. */
export interface MatchCandidates {
  lines: OpenLine[]
  revenue: (Pick<PlatformRevenue, 'id' | 'date' | 'amount' | 'reference' | 'tenant_email'> & {
    /** What credit notes left of it. */
    rest?: number
  })[]
  expenses: Pick<PlatformExpense, 'id' | 'date' | 'amount' | 'ref' | 'vendor' | 'description'>[]
}

export type KnownInvoice = Pick<ListedInvoice, 'id' | 'number' | 'total' | 'credited'> & {
  /** Whole, where a line can be a part of that. */
  paid?: boolean
}

/** What a line seems to be of what the books hold already. */
export interface KnownLine {
  invoice: KnownInvoice | null
  entry: BookEntry | null
}

declare module '../../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'platform_bank_statements.mapping': StatementColumnMapping
    platform_bank_lines_page: { rows: ListedLine[]; count: number; summary: ReconciliationSummary }
    platform_bank_candidates: MatchCandidates
    platform_bank_nearest: BookEntry[]
    platform_bank_known: KnownLine
    platform_bank_off_statement: (BookEntry & { kind: PlatformBankLine['entry_kind'] })[]
    platform_bank_match: { matched: number; problem: string | null }
  }
}
