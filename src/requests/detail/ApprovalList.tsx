/*
 * Shows the decisions on a request as cards, in the order in which they are passed. Each card has
 * a QR code beside the approver, the decision, its time and any remarks, with the same code in
 * letters below. The QR code holds the text of `approvalVerifyText`, a prefix and the code in
 * capitals; `parseApprovalCode` reads a twelve-character code both from that text and when typed
 * alone.
 */
import type { RequestApproval } from '../../foundation/backend/schema'
import { StatusBadge } from '../../foundation/records/statuses'
import { qrSvg } from '../../foundation/tax/qrSvg'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { approvalVerifyText } from '../approvalCode'
import { momentText } from '../momentText'
import { REQUEST_STATUSES } from '../requestStatuses'
import { requestScreenText } from '../screenTexts'
import { departmentLabel } from '../texts'

/**
 * Smaller than the 84 used on paper.
 */
const QR_SIZE = 64

/** The decisions on a request, each with the code by which it can be checked later. */
export function ApprovalList({ approvals }: { approvals: RequestApproval[] }) {
  const { lang } = useLanguage()
  if (approvals.length === 0) {
    return <p className="text-slate-600 text-sm">{requestScreenText(lang, 'no_approvals')}</p>
  }
  // `qrSvg` gives markup as a string, so it is set as inner HTML; names, titles and remarks go in
  // as React text and are escaped. Time and code are forced left to right, so that an Arabic page
  // doesn't reorder them, while the remarks take their direction from their own first letters.
  return (
    <ul className="grid gap-2 sm:grid-cols-2">
      {approvals.map(approval => (
        <li
          key={approval.id}
          data-testid="req-approval"
          className="flex gap-3 rounded-lg border border-slate-200 p-2.5 text-sm leading-5"
        >
          <span
            className="shrink-0"
            // biome-ignore lint/security/noDangerouslySetInnerHtml: drawn here, of a code
            dangerouslySetInnerHTML={{ __html: qrSvg(approvalVerifyText(approval.verify_code), QR_SIZE) }}
          />
          <span className="min-w-0">
            <span className="block break-words">
              <strong className="font-semibold">
                <bdi>{shownPerson(approval.approver_name, lang)}</bdi>
              </strong>
              {approval.approver_title && (
                <>
                  {' — '}
                  <bdi>{approval.approver_title}</bdi>
                </>
              )}
              {approval.approver_department && ` · ${departmentLabel(lang, approval.approver_department)}`}
            </span>
            <span className="my-0.5 flex flex-wrap items-center gap-x-2 text-slate-600 text-xs">
              <StatusBadge of={REQUEST_STATUSES} status={approval.decision} />
              <bdi dir="ltr">{momentText(approval.decided_at)}</bdi>
            </span>
            {approval.remarks && (
              <span dir="auto" className="block whitespace-pre-line break-words">
                {approval.remarks}
              </span>
            )}
            <span className="block text-slate-600 text-xs">
              {requestScreenText(lang, 'verify_code')}:{' '}
              <bdi dir="ltr" className="font-mono text-slate-900">
                {approval.verify_code}
              </bdi>
            </span>
          </span>
        </li>
      ))}
    </ul>
  )
}
