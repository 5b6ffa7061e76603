import { useEffect } from 'react'
import { renewTables } from '../../foundation/backend/sharedTables'
import { listState, useTenantTable } from '../../foundation/backend/useTenantTable'
import { StepButton } from '../../foundation/forms/StepButton'
import { StepNotice } from '../../foundation/kit/notices/StepNotice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { dialogBarCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { RecordFacts } from '../../foundation/lists/RecordDetails'
import { useLanguage } from '../../foundation/text/language'
import { pickLang } from '../../foundation/text/pickLang'
import { useWorkspace } from '../../foundation/workspace'
import { returnColumns, returnDetails } from './returnColumns'
import { useReturnSteps } from './useReturnSteps'

/** What the dialog's title, its buttons and its notice say. */
const SAID = ['number', 'credit_note_number', 'decided_by']

/** One return, for whoever decides on it: he may not see the others. */
export function ReturnDecision({ id }: { id: string }) {
  const { lang } = useLanguage()
  const { access, actorName } = useWorkspace()
  const source = useTenantTable('sales_returns', { where: { id } })
  const { told, actions } = useReturnSteps(source, {
    user: actorName,
    canApprove: access.approvals.includes('finance'),
  })
  // The bell and the list behind it tell of it too.
  useEffect(() => () => void renewTables(), [])

  const row = source.rows.at(0)
  const { onRetry } = listState(source)
  if (!row) return onRetry ? <NotLoaded id="return" onRetry={onRetry} /> : <ScreenLoading />
  const columns = [...returnColumns(lang), ...returnDetails(lang)].filter(({ key }) => !SAID.includes(key))
  const possible = actions.filter(({ show }) => show(row))
  return (
    <>
      <div className="grid gap-4">
        <StepNotice told={told} testId="return-msg" />
        <RecordFacts columns={columns} row={row} />
      </div>
      {possible.length > 0 && (
        <div className={dialogBarCls}>
          {possible.map(({ key, label, onClick }) => (
            <StepButton
              key={key}
              testId={`return-${key}`}
              onStep={() => onClick(row)}
              look={key === 'reject' ? secondaryBtnCls : primaryBtnCls}
            >
              {pickLang(label, lang)}
            </StepButton>
          ))}
        </div>
      )}
    </>
  )
}
