import { Plus } from 'lucide-react'
import { useState } from 'react'
import { PageHeading } from '../../../foundation/kit/screens/PageHeading'
import { primaryBtnCls } from '../../../foundation/kit/theme'
import { useLanguage } from '../../../foundation/text/language'
import { bookText } from '../texts'
import { useBookTable } from '../useBooks'
import { PartnerAccounts } from './PartnerAccounts'
import { PartnerShares } from './PartnerShares'
import { PeriodForm } from './PeriodForm'
import { ProfitPeriods } from './ProfitPeriods'
import { inPartnerOrder } from './partnerStatements'
import { partnerText } from './texts'

/** Who shares the operator's profit, what each period came to, and what each partner is owed. */
export function PartnersTab() {
  const { lang } = useLanguage()
  const [adding, setAdding] = useState(false)
  const { rows, loading } = useBookTable('platform_partners')
  const partners = inPartnerOrder(rows)
  return (
    <div data-testid="acc-partners" className="grid grid-cols-1 gap-3">
      <PageHeading
        title={bookText(lang, 'tab_partners')}
        actions={
          <button type="button" data-testid="period-new" onClick={() => setAdding(true)} className={primaryBtnCls}>
            <Plus aria-hidden className="size-4" />
            {partnerText(lang, 'new_period')}
          </button>
        }
      />
      <PartnerShares partners={partners} loading={loading} />
      <ProfitPeriods />
      <PartnerAccounts partners={partners} />
      {adding && <PeriodForm partners={partners} onClose={() => setAdding(false)} />}
    </div>
  )
}
