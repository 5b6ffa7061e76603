import { useContext } from 'react'
import { rightsOf } from '../access/permissions'
import { leadsSomewhere } from '../access/tabs'
import { useFigures } from '../backend/useFigures'
import { Notice } from '../kit/notices/Notice'
import { fillTemplate } from '../text/fillTemplate'
import { useLanguage } from '../text/language'
import { moduleTexts } from '../text/moduleTexts'
import { roundMoney, SAR } from '../text/numbers'
import { type Workspace, WorkspaceContext } from '../workspace'

const text = moduleTexts({
  short: [
    'الصندوق لا يكفي: سينقصه {v}. اصرف من البنك، أو أودِع في الصندوق أولاً.',
    'The cash box doesn’t hold enough: {v} would be missing. Pay by bank, or fill it first.',
  ],
})

/** Others read the cash book without what employees and partners took out of it or put in, so that its sum means nothing. */
const knowsCash = (workspace: Workspace) =>
  workspace.access.approvals.includes('finance') ||
  leadsSomewhere({ view: 'journal', tab: 'cashbox' }, rightsOf(workspace))

interface ShortCashProps {
  /** What leaves in cash. */
  amount: number
  /** The cash box that it leaves, where the company has several and somebody named one. */
  vault?: string
  testId: string
}

/** Says before cash leaves that there isn't as much, to whoever may know what there is. */
export function ShortCash({ amount, vault, testId }: ShortCashProps) {
  const { lang } = useLanguage()
  const workspace = useContext(WorkspaceContext)
  const { figures } = useFigures('treasury_balances', workspace && !knowsCash(workspace) ? null : {})
  if (!figures || amount <= 0) return null
  const held = vault ? (figures.vaults.find(({ name }) => name === vault)?.balance ?? 0) : figures.cash
  const missing = roundMoney(amount - held)
  if (missing <= 0) return null
  return (
    <Notice tone="warn" role="status" testId={testId} className="mb-4 sm:col-span-full">
      {fillTemplate(text(lang, 'short'), { v: SAR(missing) })}
    </Notice>
  )
}
