import { type ReactNode, useMemo, useState } from 'react'
import type { PettyCashClaim, PettyCashCustody } from '../../foundation/backend/schema'
import { StepButton } from '../../foundation/forms/StepButton'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, type Translate, useLanguage } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { spentOnColumn } from '../expenses/spentOnColumn'
import { CLAIM_STATUSES, pettyCashText } from './texts'

interface PettyCashClaimsProps {
  custodies: PettyCashCustody[]
  claims: PettyCashClaim[]
  capped?: boolean
  onDecide: (claim: PettyCashClaim, approve: boolean) => Promise<unknown>
  canApprove: boolean
  isOwn: (custody: PettyCashCustody) => boolean
  title: ReactNode
}

interface ListedClaim extends PettyCashClaim {
  custodian: string
}

/** What was spent of petty cash, each claim with its decision. */
export function PettyCashClaims(props: PettyCashClaimsProps) {
  const { custodies, claims, capped, onDecide, canApprove, isOwn, title } = props
  const { t, lang } = useLanguage()
  const columns = useMemo(() => claimColumns(t, lang), [t, lang])
  const rows = useMemo(() => {
    const names = new Map(custodies.map(({ id, custodian_name }) => [id, custodian_name]))
    return claims.map(claim => ({ ...claim, custodian: names.get(claim.custody_id) ?? '—' }))
  }, [custodies, claims])
  const own = new Set(custodies.filter(isOwn).map(({ id }) => id))
  const awaitsUser = ({ status, custody_id }: ListedClaim) => status === 'pending' && !own.has(custody_id)

  return (
    <div data-testid="claims-table">
      <ReportTable<ListedClaim>
        id="claims"
        title={pettyCashText(lang, 'claims')}
        exportName="petty-cash-claims"
        index
        initialSort={{ key: 'claim_date', dir: 'desc' }}
        empty={t('pc_no_claims')}
        columns={columns}
        rows={rows}
        hideTotals={capped}
        totalWhere={({ status }) => status !== 'rejected'}
        rowProps={({ id }) => ({ 'data-testid': `claim-${id}` })}
        toolbar={title}
        rowActions={
          canApprove ? claim => awaitsUser(claim) && <Decision claim={claim} onDecide={onDecide} /> : undefined
        }
      />
    </div>
  )
}

/** While one answer is on its way, there is no other. */
function Decision({ claim, onDecide }: Pick<PettyCashClaimsProps, 'onDecide'> & { claim: PettyCashClaim }) {
  const { t } = useLanguage()
  const [deciding, setDeciding] = useState(false)
  const button = (approve: boolean) => (
    <StepButton
      testId={`${approve ? 'approve' : 'reject'}-${claim.id}`}
      disabled={deciding}
      onStep={async () => {
        setDeciding(true)
        await onDecide(claim, approve)
        setDeciding(false)
      }}
      look={`${secondaryBtnCls} ${compactBtnCls}`}
    >
      {t(approve ? 'pc_approve' : 'pc_reject')}
    </StepButton>
  )
  return (
    <span className="flex justify-end gap-1.5">
      {button(true)}
      {button(false)}
    </span>
  )
}

const claimColumns = (t: Translate, lang: Lang): ReportColumn<ListedClaim>[] => [
  { key: 'claim_date', label: t('date'), ltr: true, card: 'plain', value: row => textOf(row.claim_date).slice(0, 10) },
  { key: 'custodian', label: t('pc_custodian'), card: 'plain' },
  { key: 'description', label: t('statement'), card: 'name' },
  spentOnColumn(t, lang),
  { key: 'amount', label: t('pc_amount'), type: 'money', total: 'sum', strong: true },
  statusColumn(CLAIM_STATUSES, lang),
]
