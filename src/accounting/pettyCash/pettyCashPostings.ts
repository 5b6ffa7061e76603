import { supabase } from '../../foundation/backend/client'
import type { NewRow, PettyCashClaim, PettyCashCustody } from '../../foundation/backend/schema'
import type { TableActions } from '../../foundation/backend/tableSource'
import { translate } from '../../foundation/text/dictionary'
import { storedLang } from '../../foundation/text/language'

type Table<Name extends 'petty_cash_custodies' | 'petty_cash_claims'> = Pick<
  TableActions<Name>,
  'insertRow' | 'changeRow'
>

interface Tables {
  custodies: Table<'petty_cash_custodies'>
  claims: Table<'petty_cash_claims'>
  cashbox: Pick<TableActions<'cashbox'>, 'takeRows'>
}

/**
 * What is done with petty cash, for a screen that shows these tables. The database checks the balance and books both
 * sides of each step. All of them answer null when nothing was saved, which the user was told.
 */
export function pettyCashPostings({ custodies, claims, cashbox }: Tables) {
  return {
    issuePettyCash: (custody: NewRow<'petty_cash_custodies'>) =>
      custodies.insertRow(custody, async row => {
        const { data, error } = await supabase.rpc('issue_petty_cash', { p_custody: row, p_lang: storedLang() })
        if (error) throw error
        cashbox.takeRows([data.movement])
        return data.custody
      }),

    claimPettyCash: (claim: NewRow<'petty_cash_claims'>) =>
      claims.insertRow(claim, async row => {
        const { data, error } = await supabase.rpc('claim_petty_cash', { p_claim: row })
        if (error) throw error
        return data
      }),

    decidePettyCashClaim: ({ id }: PettyCashClaim, approve: boolean, decidedBy: string) =>
      claims.changeRow(async () => {
        const { data, error } = await supabase.rpc('decide_petty_cash_claim', {
          p_id: id,
          p_approve: approve,
          p_decided_by: decidedBy,
          p_category: translate(storedLang(), 'cat_other'),
        })
        if (error) throw error
        return data.claim
      }),

    /** Sent again with the same id, money that came back without an answer isn't booked twice. */
    returnPettyCash: (custody: PettyCashCustody, amount: number, id: string) =>
      custodies.changeRow(async () => {
        const { data, error } = await supabase.rpc('return_petty_cash', {
          p_id: id,
          p_custody: custody.id,
          p_amount: amount,
          p_lang: storedLang(),
        })
        if (error) throw error
        cashbox.takeRows([data.movement])
        return data.custody
      }),
  }
}
