import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'

interface DueNoticeProps {
  text: string
  issueLabel: string
  issuing: boolean
  /** What to know first, where there is something. */
  question?: string
  /** Absent for who may not. */
  onIssue?: () => Promise<void>
}

/** Tells that invoices are due, and issues them all. */
export function DueNotice({ text, issueLabel, issuing, question, onIssue }: DueNoticeProps) {
  const button = {
    testId: 'recurring-generate-all',
    disabled: issuing,
    look: `${secondaryBtnCls} ${compactBtnCls} shrink-0`,
  }
  return (
    <Notice
      tone="warn"
      testId="recurring-due"
      action={
        onIssue &&
        (question ? (
          <RowConfirmButton {...button} label={issueLabel} question={question} onConfirm={onIssue} />
        ) : (
          <StepButton {...button} onStep={onIssue}>
            {issueLabel}
          </StepButton>
        ))
      }
    >
      {text}
    </Notice>
  )
}
