/*
 * Builds the printable card as one complete HTML document in a string, with its own styles, so it
 * depends on nothing from the app's pages. Facts about the cashier pass through `own` or
 * `escapeHtmlText` on their way in, while the fixed texts and the QR drawing go in as they are.
 * The grants become table rows, headed in the chosen language.
 */
import { own } from '../../../foundation/tax/documentParts'
import { qrSvg } from '../../../foundation/tax/qrSvg'
import { escapeHtmlText } from '../../../foundation/text/html'
import type { Lang } from '../../../foundation/text/language'
import type { Cashier } from './cashier'
import { cardText } from './texts'

const QR_SIZE = 110

/**
 * Cells align to `start` instead of left, so the table mirrors itself when the page runs right to
 * left.
 */
const CSS = `@page{margin:12mm}
body{font:14px/1.6 Tahoma,Arial,sans-serif;color:#0f172a;margin:0}
header{display:flex;justify-content:space-between;gap:16px}
h1{font-size:22px;margin:0}
small{color:#475569}
table{width:100%;border-collapse:collapse;margin-top:16px}
th,td{border:1px solid #cbd5e1;padding:6px 8px;text-align:start}
th{background:#f1f5f9}`

/**
 * Puts the cells in unescaped, so callers must hand over finished HTML.
 */
const row = (tag: 'th' | 'td', cells: string[]) => `<tr>${cells.map(cell => `<${tag}>${cell}</${tag}>`).join('')}</tr>`

/** What a cashier gets on paper: where to sign in, and the registers that are his. */
export function cashierCardHtml({ name, employee, branch, grants }: Cashier, origin: string, lang: Lang): string {
  const text = (key: Parameters<typeof cardText>[1]) => cardText(lang, key)
  // Empty parts go before joining, so a lone job title carries no separator.
  const about = [employee.job_title, employee.employee_code].filter(Boolean).map(own).join(' · ')
  // A cap of 0 prints as 0%; a dash stands for null, where the grant sets none.
  const registers = grants.map(({ code, register, role, discount_limit_pct: cap }) =>
    row('td', [own(code), own(register), own(role[lang]), own(cap === null ? '—' : `${cap}%`)]),
  )
  // With no grants the joined rows are an empty string, which is falsy, so one cell across all
  // four columns says so.
  return [
    `<!doctype html><html dir="${lang === 'ar' ? 'rtl' : 'ltr'}" lang="${lang}"><head><meta charset="utf-8">`,
    `<title>${escapeHtmlText(name)}</title><style>${CSS}</style></head><body>`,
    `<header><div><h1>${own(name)}</h1><small>${about}</small>`,
    `<p>${text('branch')}: ${own(branch || '—')}<br>`,
    `${text('login')}: ${own(employee.login_email || '—')}<br>`,
    `${text('system_link')}: ${own(origin)}</p></div>`,
    `<div>${qrSvg(origin, QR_SIZE)}</div></header>`,
    `<table><thead>${row('th', [text('code'), text('register'), text('role'), text('discount_cap')])}</thead><tbody>`,
    registers.join('') || `<tr><td colspan="4">${text('none_granted')}</td></tr>`,
    '</tbody></table></body></html>',
  ].join('')
}
