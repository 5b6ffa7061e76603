export interface LedgerToolsProps {
  /** The user may post to the journal. */
  canPost: boolean
  /** The name of an account, by its code. */
  nameOf: (code: string) => string
  /** Called after every posting, so that the journal around can show it. */
  onDone?: () => void
}

/** What belongs to the journal beside its entries. */
export function LedgerTools(_: LedgerToolsProps) {
  return null
}
