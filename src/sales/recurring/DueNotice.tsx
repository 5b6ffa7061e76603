import { StepButton } from '../../foundation/forms/StepButton'
import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'

interface DueNoticeProps {
  text: string
  issueLabel: string
  issuing: boolean
  /** Absent for who may not. */
  onIssue?: () => void
}

/** Tells that invoices are due, and issues them all. */
export const DueNotice = ({ text, issueLabel, issuing, onIssue }: DueNoticeProps) => (
  <Notice
    tone="warn"
    testId="recurring-due"
    action={
      onIssue && (
        <StepButton
          testId="recurring-generate-all"
          disabled={issuing}
          onStep={onIssue}
          look={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
        >
          {issueLabel}
        </StepButton>
      )
    }
  >
    {text}
  </Notice>
)
