import { Notice } from '../../foundation/kit/Notice'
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
        <button
          type="button"
          data-testid="recurring-generate-all"
          disabled={issuing}
          onClick={onIssue}
          className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
        >
          {issueLabel}
        </button>
      )
    }
  >
    {text}
  </Notice>
)
