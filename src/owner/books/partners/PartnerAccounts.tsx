import { Fragment, useState } from 'react'
import type { PlatformPartner } from '../../../foundation/backend/schema'
import { DashCard } from '../../../foundation/dashboard/DashCard'
import { compactBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { useLanguage } from '../../../foundation/text/language'
import { formatMoney } from '../../../foundation/text/numbers'
import { useBookTable } from '../useBooks'
import { PartnerEntryForm } from './PartnerEntryForm'
import { partnerStatements } from './partnerStatements'
import { printPartnerStatement } from './printPartnerStatement'
import { partnerText } from './texts'

/** What each partner is owed, and what it is made of. */
export function PartnerAccounts({ partners }: { partners: PlatformPartner[] }) {
  const { lang } = useLanguage()
  const [adding, setAdding] = useState(false)
  const { rows: entries } = useBookTable('platform_partner_ledger')
  return (
    <DashCard
      title={partnerText(lang, 'accounts')}
      action={
        <button
          type="button"
          data-testid="entry-new"
          disabled={partners.length === 0}
          onClick={() => setAdding(true)}
          className={secondaryBtnCls}
        >
          {partnerText(lang, 'record')}
        </button>
      }
    >
      <ul className="grid gap-3 md:grid-cols-2 xl:grid-cols-3">
        {partnerStatements(partners, entries).map(({ partner, closing, shares, withdrawals, contributions }) => (
          <li
            key={partner.id}
            data-testid={`pbal-${partner.id}`}
            className="grid gap-1 rounded-xl border border-slate-200 p-3 text-sm"
          >
            <span className="flex items-center gap-3">
              <span className="min-w-0 grow truncate font-medium text-slate-900">
                <bdi>{partner.name}</bdi>
              </span>
              <button
                type="button"
                data-testid={`pstmt-${partner.id}`}
                onClick={() => printPartnerStatement(partner, entries, lang)}
                className={`${secondaryBtnCls} ${compactBtnCls}`}
              >
                {partnerText(lang, 'statement')}
              </button>
            </span>
            <span
              data-testid={`pbal-amount-${partner.id}`}
              className={`font-semibold text-lg ${closing < 0 ? 'text-rose-700' : 'text-slate-900'}`}
            >
              {formatMoney(closing)}
            </span>
            <span className="text-slate-600 text-xs leading-5">
              {(
                [
                  ['shares', shares],
                  ['withdrawals', withdrawals],
                  ['contributions', contributions],
                ] as const
              ).map(([key, sum], at) => (
                <Fragment key={key}>
                  {at > 0 && ' · '}
                  <span className="whitespace-nowrap">
                    {partnerText(lang, key)} {formatMoney(sum)}
                  </span>
                </Fragment>
              ))}
            </span>
          </li>
        ))}
      </ul>
      {adding && <PartnerEntryForm partners={partners} onClose={() => setAdding(false)} />}
    </DashCard>
  )
}
