import { useState } from 'react'
import { APPROVAL_DEPARTMENTS, type ApprovalDepartment } from '../../foundation/access/permissions'
import type { ApprovalLimit } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState, type TableSource } from '../../foundation/backend/useTenantTable'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { StepButton } from '../../foundation/forms/StepButton'
import { showToast } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { approvalLimitText } from './texts'

interface ApprovalLimitsPanelProps {
  canEdit?: boolean
  /** Who changes a limit, by name. */
  user?: string
}

/** Up to which amount the approvers of each department let purchase orders go out. */
export function ApprovalLimitsPanel({ canEdit = true, user = '' }: ApprovalLimitsPanelProps) {
  const { lang } = useLanguage()
  const limits = useOptionalTenantTable('approval_limits', { orderBy: 'dept', ascending: true })
  const { loading, onRetry } = listState(limits)
  // An unread limit must not pass for none.
  const unread = limits.rows.length === 0 && limits.exists !== false
  return (
    <DashCard title={approvalLimitText(lang, 'title')} testId="limits-panel">
      <p className="mb-4 max-w-prose text-sm leading-6 text-slate-600">{approvalLimitText(lang, 'd')}</p>
      {unread && loading ? (
        '…'
      ) : unread && onRetry ? (
        <NotLoaded id="limits" onRetry={onRetry} />
      ) : (
        <div className="divide-y divide-slate-100 border-t border-slate-100">
          {APPROVAL_DEPARTMENTS.map(dept => (
            <DepartmentLimit
              key={dept}
              dept={dept}
              limits={limits}
              canEdit={canEdit}
              user={user}
              stored={limits.rows.find(limit => limit.dept === dept)}
            />
          ))}
        </div>
      )}
    </DashCard>
  )
}

interface DepartmentLimitProps extends Required<ApprovalLimitsPanelProps> {
  dept: ApprovalDepartment
  stored: ApprovalLimit | undefined
  limits: Pick<TableSource<'approval_limits'>, 'insertRow' | 'updateRow' | 'deleteRow'>
}

function DepartmentLimit({ dept, stored, limits, canEdit, user }: DepartmentLimitProps) {
  const { lang } = useLanguage()
  const [typed, setTyped] = useState<string>()
  const amount = typed ?? textOf(stored?.max_amount)

  async function save() {
    if (amount === '') {
      showToast(approvalLimitText(lang, 'bad'))
      return false
    }
    const limit = { max_amount: Number(amount), updated_by: user }
    const saved = await (stored ? limits.updateRow(stored.id, limit) : limits.insertRow({ dept, ...limit }))
    if (!saved) return false
    showToast(approvalLimitText(lang, 'saved'), 'success')
    setTyped(undefined)
  }

  async function clear(id: string) {
    if (await limits.deleteRow(id)) {
      setTyped(undefined)
      showToast(`${approvalLimitText(lang, 'removed')}: ${approvalLimitText(lang, dept)}`, 'success')
    }
  }

  const field = (
    <FieldLabel
      label={`${approvalLimitText(lang, dept)} (${approvalLimitText(lang, 'sar')})`}
      className="mb-0! w-36 sm:w-48"
    >
      <AmountInput
        data-testid={`limit-f-${dept}`}
        disabled={!canEdit}
        placeholder={approvalLimitText(lang, 'nolimit')}
        value={amount}
        onText={setTyped}
      />
    </FieldLabel>
  )
  return (
    <div data-testid={`limit-row-${dept}`} className="py-3">
      {canEdit ? (
        <Form
          id={`limit-${dept}`}
          minor
          className="flex flex-wrap items-end gap-3"
          recordName={null}
          onSave={save}
          saveLabel={approvalLimitText(lang, 'save')}
          saveTestId={`limit-save-${dept}`}
          foot={
            stored && (
              <StepButton testId={`limit-clear-${dept}`} onStep={() => clear(stored.id)} look={secondaryBtnCls}>
                {approvalLimitText(lang, 'clear')}
              </StepButton>
            )
          }
        >
          {field}
        </Form>
      ) : (
        field
      )}
    </div>
  )
}
