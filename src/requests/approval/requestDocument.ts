/*
 * Builds the HTML of a printed request as one string. `requestDocument` puts the approvals in
 * stage order, has `approvalBlock` turn each into a framed block with its QR code and barcode, and
 * hands `reportSpecHtml` the rows, the extra styles and the joined body. Names, titles, details
 * and remarks are escaped here where they enter that body, while the headings and rows go over as
 * plain values. The barcode is drawn with the page's `document`, so this needs a DOM.
 */
import JsBarcode from 'jsbarcode'
import type { RequestApproval, RequestType, WorkflowRequest } from '../../foundation/backend/schema'
import { reportSpecHtml } from '../../foundation/paper/reportHtml'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import { qrSvg } from '../../foundation/tax/qrSvg'
import { escapeHtmlText } from '../../foundation/text/html'
import type { Lang } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { formatMoney } from '../../foundation/text/numbers'
import { approvalVerifyText } from '../approvalCode'
import { momentText } from '../momentText'
import { payloadRows } from '../payloadRows'
import { requestName } from '../requestName'
import { REQUEST_STATUSES } from '../requestStatuses'
import { requestScreenText } from '../screenTexts'
import { departmentLabel } from '../texts'
import { approvalText } from './texts'

export interface PrintedRequest {
  request: WorkflowRequest
  /**
   * Null gives `requestName` an empty list of types to look in.
   */
  type: RequestType | null
  approvals: RequestApproval[]
  settings: LetterheadSettings | null
  lang: Lang
}

const QR_SIZE = 84

/**
 * The SVG element is never attached to the page; JsBarcode draws into it and `outerHTML` gives the
 * markup to join into the paper. It has to be made in the SVG namespace, because a plain
 * `createElement` would give an unknown HTML element.
 */
function approvalBarcodeSvg(code: string): string {
  const drawing = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  JsBarcode(drawing, code, {
    format: 'CODE128',
    width: 1.6,
    height: 38,
    fontSize: 11,
    margin: 2,
    displayValue: true,
    lineColor: '#0f172a',
    background: '#ffffff',
  })
  return drawing.outerHTML
}

/**
 * `pre-line` keeps the line breaks typed into details and remarks, and `break-inside: avoid` keeps
 * an approval from being split between two pages.
 */
const CSS = `
.what { margin-bottom: 12px; padding: 10px 12px; border: 1px solid #cbd5e1; border-radius: 6px; overflow-wrap: anywhere; }
.what p { white-space: pre-line; unicode-bidi: plaintext; }
.appr { display: flex; align-items: center; gap: 14px; margin-bottom: 8px; padding: 8px 12px; border: 1px solid #cbd5e1;
  border-radius: 6px; break-inside: avoid; }
.appr > div { flex: 1; min-width: 0; overflow-wrap: anywhere; }
.appr p { white-space: pre-line; }
.appr .muted, .none { color: #64748b; }
.appr svg { flex: none; max-width: 210px; }
`

/**
 * `bdi` keeps a Latin name within an Arabic line, or the reverse, from reordering the separators
 * around it.
 */
const own = (text: string) => `<bdi>${escapeHtmlText(text)}</bdi>`

function approvalBlock(approval: RequestApproval, lang: Lang): string {
  const { approver_name, approver_title, approver_department, decision, decided_at, remarks, verify_code } = approval
  // The department can be missing; the `flatMap` below drops it, so the line reads "Approved" and
  // not " · Approved".
  const by = [approver_department && departmentLabel(lang, approver_department), REQUEST_STATUSES[decision][lang]]
  return [
    `<div class="appr"><div><p><b>${escapeHtmlText(shownPerson(approver_name, lang))}</b>${approver_title ? ` — ${own(approver_title)}` : ''}</p>`,
    `<p>${by.flatMap(text => (text ? [own(text)] : [])).join(' · ')}</p>`,
    `<p class="muted"><bdi dir="ltr">${momentText(decided_at)}</bdi></p>`,
    remarks ? `<p class="muted">${own(remarks)}</p>` : '',
    `</div>${qrSvg(approvalVerifyText(verify_code), QR_SIZE)}${approvalBarcodeSvg(verify_code)}</div>`,
  ].join('')
}

/** A request on paper. Each of its decisions stands there with the code that tells later whether anything was changed. */
export function requestDocument({ request, type, approvals, settings, lang }: PrintedRequest): string {
  const { number, title, details, amount, currency_code, requester_name, requester_department, created_at } = request
  const text = (key: Parameters<typeof requestScreenText>[1]) => requestScreenText(lang, key)
  // `toSorted` returns a new array, so the caller's approvals keep their order.
  const decisions = approvals
    .toSorted((a, b) => a.stage_index - b.stage_index)
    .map(approval => approvalBlock(approval, lang))
  // A null amount prints as an empty value, whereas 0 is formatted as money.
  return reportSpecHtml({
    title: approvalText(lang, request.status === 'approved' ? 'print_title' : 'print_open'),
    subtitle: title,
    docNo: number,
    lang,
    settings: settings ?? undefined,
    orientation: 'portrait',
    signatures: false,
    extraCss: CSS,
    parties: [
      {
        title: requestName(lang, type ? [type] : [], request),
        rows: [
          [text('number'), number],
          [text('status'), REQUEST_STATUSES[request.status][lang]],
          [text('amount_sar'), amount === null ? '' : formatMoney(amount, currency_code ?? undefined)],
          ...payloadRows(request, lang),
        ],
      },
      {
        title: text('requester'),
        rows: [
          [text('requester'), [requester_name, requester_department].filter(Boolean).join(' · ')],
          [text('date'), momentText(created_at)],
        ],
      },
    ],
    bodyHtml: [
      `<div class="what"><b>${escapeHtmlText(title)}</b>${details ? `<p>${escapeHtmlText(details)}</p>` : ''}</div>`,
      `<h2 class="sec">${text('approvals')}</h2>`,
      ...(decisions.length ? decisions : [`<p class="none">${text('no_approvals')}</p>`]),
    ].join(''),
  })
}
