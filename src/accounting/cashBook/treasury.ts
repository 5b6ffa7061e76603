/** What moved on a bank account. */
export interface AccountFigures {
  /** Of the bank account. */
  id: string
  balance: number
  incoming: number
  /** Below zero. */
  outgoing: number
  /** How many movements the bank's statement has yet to confirm. */
  unreconciled: number
  last_date: string | null
  /** What moved in each of the last six months, the oldest first. */
  activity: number[]
}

export interface VaultFigures {
  name: string
  balance: number
  recent: { id: string; description: string; amount: number }[]
}

/** What stands in the vaults and on the bank accounts. */
export interface TreasuryBalances {
  cash: number
  bank: number
  vaults: VaultFigures[]
  accounts: AccountFigures[]
  /** What the bank moved on none of the accounts. */
  unassigned: number
  /** What the company spends in a month, on the average of the last three. */
  monthly_spending: number
}
