/*
 * Checks a typed or linked approval code and shows what the server knows about that approval.
 * Submitting parses the entry, asks `onVerify` and keeps its answer in `result`, from which both
 * possible outcomes are drawn: a notice when there is a reason, and the panel of facts when an
 * approver is named. An approval that was found but no longer holds still gets its panel, in red,
 * so that one can see which check failed.
 */
import { ShieldCheck, ShieldX } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Notice } from '../../foundation/kit/notices/Notice'
import { cardCls, inputCls, primaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import type { ApprovalVerification, RequestActions } from '../answers'
import { parseApprovalCode } from '../approvalCode'
import { momentText } from '../momentText'
import { REQUEST_STATUSES } from '../requestStatuses'
import { requestScreenText } from '../screenTexts'
import { departmentLabel } from '../texts'
import { approvalText } from './texts'

interface ApprovalVerifyFormProps {
  /** What a link brought. */
  initialCode: string
  onVerify: RequestActions['verify']
}

/**
 * Has the shape of a server answer, so an entry that can't be a code is shown exactly like a code
 * that nobody knows.
 */
const NOT_FOUND: ApprovalVerification = { valid: false, reason: 'not_found' }

/** Tells of the code beside an approval whether anything was changed since. */
export function ApprovalVerifyForm({ initialCode, onVerify }: ApprovalVerifyFormProps) {
  const { lang } = useLanguage()
  // A code from a link only fills the field. The check starts when the form is submitted, and a
  // later change of `initialCode` isn't picked up.
  const [entry, setEntry] = useState(initialCode)
  // Undefined until the first check has ended. The previous result stays on screen while the next
  // check runs.
  const [result, setResult] = useState<ApprovalVerification>()
  const [checking, setChecking] = useState(false)

  async function verify() {
    // An entry that doesn't parse gives no code and is answered on the spot, without asking the
    // server.
    const code = parseApprovalCode(entry)
    // Disables the submit button for as long as the check runs. That also stops the Enter key from
    // submitting the form, so two answers can't overtake each other.
    setChecking(true)
    setResult(code ? await onVerify(code) : NOT_FOUND)
    setChecking(false)
  }

  // One text serves as placeholder and as accessible name, since the placeholder vanishes once
  // something is typed.
  const prompt = approvalText(lang, 'verify_prompt')
  return (
    <div data-testid="req-verify" className={`${cardCls} mx-auto grid w-full max-w-2xl grid-cols-1 gap-4 p-5`}>
      <form
        onSubmit={event => {
          // Without this the browser would submit the form itself and load the page anew, losing
          // the result.
          event.preventDefault()
          verify()
        }}
        className="flex flex-wrap gap-2"
      >
        <input
          dir="ltr"
          data-testid="req-verify-code"
          autoComplete="off"
          aria-label={prompt}
          placeholder={prompt}
          value={entry}
          onChange={({ target }) => setEntry(target.value)}
          className={`${inputCls} w-auto! min-w-0 grow basis-64 rtl:placeholder:text-right`}
        />
        <button type="submit" data-testid="req-verify-btn" disabled={checking} className={primaryBtnCls}>
          {approvalText(lang, 'verify_btn')}
        </button>
      </form>
      {result?.reason && (
        <Notice tone="risk" role="status" testId="req-verify-none">
          {result.reason === 'error' ? result.message : approvalText(lang, 'v_not_found')}
        </Notice>
      )}
      {result?.approver_name && <Verified result={result} />}
    </div>
  )
}

/**
 * Rendered whenever an approver's name came back, whatever `valid` says. The colours, icon and
 * heading follow `valid`, while the list of checks below tells which part holds.
 */
function Verified({ result }: { result: ApprovalVerification }) {
  const { lang } = useLanguage()
  const { valid, approver_department: department, decision, decided_at } = result
  // Pairs of label and value, in the order shown. The rendering leaves out a pair whose value is
  // empty, so fields that the server didn't send need no handling here. The labels also serve as
  // React keys and must therefore differ from each other.
  const facts: [string, ReactNode][] = [
    [approvalText(lang, 'v_approver'), shownPerson(result.approver_name, lang)],
    [approvalText(lang, 'v_title'), result.approver_title],
    [approvalText(lang, 'v_dept'), department && departmentLabel(lang, department)],
    [approvalText(lang, 'v_decision'), decision && REQUEST_STATUSES[decision][lang]],
    [approvalText(lang, 'v_when'), momentText(decided_at)],
    [requestScreenText(lang, 'number'), result.request_number],
    [requestScreenText(lang, 'req_title'), result.request_title],
    [requestScreenText(lang, 'requester'), shownPerson(result.requester_name, lang)],
  ]
  // A check that is missing from the answer counts as failed: undefined gets the cross, just like
  // false. Unlike the facts, none of these lines is ever left out. `as const` keeps the keys as
  // literal types, which `approvalText` needs to tell them from just any string.
  const checks = [
    ['v_content', result.content_unchanged],
    ['v_chain', result.chain_intact],
    ['v_record', result.record_intact],
  ] as const
  const Icon = valid ? ShieldCheck : ShieldX
  return (
    <section
      role="status"
      data-testid="req-verify-result"
      data-valid={valid}
      className={`rounded-xl border p-4 text-sm ${valid ? 'border-emerald-300 bg-emerald-50' : 'border-rose-300 bg-rose-50'}`}
    >
      <h3 className={`mb-3 flex gap-2 font-semibold text-base ${valid ? 'text-emerald-900' : 'text-rose-900'}`}>
        <Icon aria-hidden className="mt-0.5 size-5 shrink-0" />
        {approvalText(lang, valid ? 'v_valid' : 'v_invalid')}
      </h3>
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1.5">
        {facts.map(
          ([label, value]) =>
            value && (
              <div key={label} className="col-span-2 grid grid-cols-subgrid">
                <dt className="text-slate-600">{label}</dt>
                <dd className="break-words font-medium text-slate-900">
                  <bdi>{value}</bdi>
                </dd>
              </div>
            ),
        )}
      </dl>
      <ul className="mt-3 grid gap-1 border-slate-900/10 border-t pt-3">
        {checks.map(([key, holds]) => (
          <li key={key} className={holds ? 'text-emerald-900' : 'font-medium text-rose-900'}>
            {holds ? '✓' : '✗'} {approvalText(lang, key)}
          </li>
        ))}
      </ul>
    </section>
  )
}
