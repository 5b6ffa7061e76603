import { useContext } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { WorkspaceContext } from '../../foundation/workspace'
import { salesText } from '../texts'

/** Whoever gives the cash of a till back from the office leaves its drawer short, under the cashier's name. */
export function TillSaleNotice({ invoice }: { invoice: string }) {
  const { lang } = useLanguage()
  const workspace = useContext(WorkspaceContext)
  const { figures: till } = useFigures('till_of_sale', { p_invoice: invoice })
  if (!till) return null
  return (
    <Notice tone="warn" testId="till-sale" className="mb-4">
      <p>{fillTemplate(salesText(lang, 'till_sale'), { till: apart(till) })}</p>
      {workspace?.access.views.includes('sales') && (
        <button
          type="button"
          data-testid="till-sale-return"
          onClick={() => workspace.navigation.goTab('sales', { tab: 'pos' })}
          className={`${secondaryBtnCls} ${compactBtnCls} my-1`}
        >
          {salesText(lang, 'to_till')}
        </button>
      )}
    </Notice>
  )
}
