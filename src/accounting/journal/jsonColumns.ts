import type { JournalEntry, JournalLine } from '../../foundation/backend/schema'

/** An entry as the journal lists it. */
export interface PostedEntry extends Omit<JournalEntry, 'tenant_id'> {
  /** What its lines come to on each side. */
  amount: number
  lines: (Pick<JournalLine, 'id' | 'account' | 'debit' | 'credit' | 'cost_center_id'> &
    Partial<Pick<JournalLine, 'party_name'>>)[]
  reversed: boolean
  /** Those of documents follow their documents, and none is taken back twice. */
  reversible: boolean
}

/** How many documents of each table were posted now; empty once none is left. */
type PostedDocuments = Record<string, number>

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    journal_page: { count: number; rows: PostedEntry[] }
    /** What was posted on each account, by its code. */
    journal_balances: Pick<JournalLine, 'account' | 'debit' | 'credit'>[]
    backfill_auto_journal: PostedDocuments
    backfill_auto_journal_assets: PostedDocuments
    backfill_auto_journal_extra: PostedDocuments
    backfill_auto_journal_sectors: PostedDocuments
    cash_flow_statement: {
      opening: number
      closing: number
      rows: { section: string; account: string; inflow: number; outflow: number }[]
    }
    post_inventory_valuation: { posted: boolean; stock_value: number; difference: number }
    post_vat_settlement: { already: boolean }
    /** What accounts were opened with, and on which day. */
    opening_balances: {
      account: string
      day: string
      debit: number
      credit: number
      party: string | null
      party_kind: JournalLine['party_kind']
    }[]
    'post_opening_balances.p_lines': {
      account: string
      debit: number
      credit: number
      party_kind?: JournalLine['party_kind']
      party_id?: string
      party_name?: string
    }[]
    year_close_preview: {
      year_ended: boolean
      previous_year_open: boolean
      already_closed: boolean
      reconciliation_diffs: number
      rows: { account: string; net: number }[]
      net_profit: number
      unposted_depreciation: number
      /** What a year that is closed has no need of, nor databases that lack a migration. */
      unvalued_stock?: number
      months_without_pay?: string[]
      ready: boolean
    }
  }
}
