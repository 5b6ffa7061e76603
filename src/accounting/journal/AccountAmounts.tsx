import { Fragment } from 'react'
import { costCentreCache } from '../../foundation/backend/tenantContext'
import { tableCls } from '../../foundation/kit/theme'
import { formatValue } from '../../foundation/lists/table/columns'
import type { AccountSums } from '../../foundation/reference/journal'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { costCentreLabel } from '../costCentreLabel'

interface AccountAmountsProps {
  /** A line can name whose debt it is, and the cost centre in whose figures it counts. */
  rows: (AccountSums & { id?: number; party_name?: string | null; cost_center_id?: string | null })[]
  /** Begins the test ids: "-row-" and the account, "-total-debit" and "-total-credit". */
  id: string
  nameOf: (code: string) => string
  /** Makes each account a button. */
  onAccount?: (code: string) => void
  totalLabel: string
  totals: { debit: number; credit: number }
}

const amount = (value: number): string => (value > 0 ? formatValue('money', value) : '')

/** Accounts with what they were debited and credited, and both sums. */
export function AccountAmounts({ rows, id, nameOf, onAccount, totalLabel, totals }: AccountAmountsProps) {
  const { t } = useLanguage()
  const centres = useStore(costCentreCache, ({ rows }) => rows)
  const number = `${tableCls.cell} ${tableCls.number}`
  return (
    <table className={`${tableCls.table} max-sm:text-xs`}>
      <thead className={tableCls.head}>
        <tr>
          <th scope="col" className={`${tableCls.heading} text-start`}>
            {t('jr_account')}
          </th>
          {[t('jr_debit'), t('jr_credit')].map(side => (
            <th key={side} scope="col" className={`${tableCls.heading} ${tableCls.number}`}>
              {side}
            </th>
          ))}
        </tr>
      </thead>
      <tbody className={tableCls.body}>
        {rows.map(({ id: line, account, debit, credit, party_name, cost_center_id }) => (
          <tr key={line ?? account} data-testid={`${id}-row-${account}`}>
            <td className={tableCls.cell}>
              {onAccount ? (
                <button
                  type="button"
                  onClick={() => onAccount(account)}
                  className="cursor-pointer text-start hover:text-brand hover:underline"
                >
                  {account} — <bdi>{nameOf(account)}</bdi>
                </button>
              ) : (
                <>
                  {account} — <bdi>{nameOf(account)}</bdi>
                </>
              )}
              {[party_name, cost_center_id && costCentreLabel(cost_center_id, centres)].map(
                about =>
                  about && (
                    <Fragment key={about}>
                      {' · '}
                      <bdi>{about}</bdi>
                    </Fragment>
                  ),
              )}
            </td>
            <td className={number}>{amount(debit)}</td>
            <td className={number}>{amount(credit)}</td>
          </tr>
        ))}
      </tbody>
      <tfoot className={tableCls.foot}>
        <tr>
          <th scope="row" className={`${tableCls.cell} text-start font-semibold`}>
            {totalLabel}
          </th>
          <td data-testid={`${id}-total-debit`} className={number}>
            {formatValue('money', totals.debit)}
          </td>
          <td data-testid={`${id}-total-credit`} className={number}>
            {formatValue('money', totals.credit)}
          </td>
        </tr>
      </tfoot>
    </table>
  )
}
