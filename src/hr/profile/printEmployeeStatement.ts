import type { CompanySettings, Employee } from '../../foundation/backend/schema'
import { openPrintWindow } from '../../foundation/paper/printWindow'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { todayISO } from '../../foundation/text/dates'
import { escapeHtmlText } from '../../foundation/text/html'
import type { Translate } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { requestStatusName } from '../requests/RequestStatusBadge'
import { isApproved, type MoneyEntry, type PayStatement } from './payStatement'

const CSS = `
body { font-family: Tahoma, Arial, sans-serif; padding: 24px; color: #1e293b; }
table { width: 100%; border-collapse: collapse; font-size: 13px; margin-bottom: 16px; }
th, td { border: 1px solid #e2e8f0; padding: 7px; text-align: start; }
th { background: #0B2E4F; color: #fff; print-color-adjust: exact; -webkit-print-color-adjust: exact; }
.out { color: #e11d48; }
.in { color: #059669; }
`

/** What an entry is; also what it waits for, as long as nobody approved it. */
export const entryLabel = ({ type, status }: MoneyEntry, t: Translate): string =>
  isApproved(status) ? typeLabel(t, type) : `${typeLabel(t, type)} — ${t(requestStatusName(status))}`

export const entryAmount = ({ type, amount, left }: MoneyEntry): string =>
  ltr(`${type === 'bonus' ? '+' : '-'}${SAR(left ?? amount)}`)

/** The pay of an employee on paper, as it stands today. */
export function statementHtml(
  employee: Pick<Employee, 'name'>,
  statement: PayStatement,
  settings: Partial<CompanySettings> | null,
  t: Translate,
  dir: 'rtl' | 'ltr' = 'rtl',
): string {
  const { salary, allowances, gross, advances, bonuses, penalties, ledger } = statement
  const own = (text: unknown) => `<bdi>${escapeHtmlText(text)}</bdi>`
  const row = (label: string, amount: number, look = '') =>
    `<tr><td>${label}</td><td class="${look}">${SAR(amount)}</td></tr>`
  const entries = ledger.map(
    entry =>
      `<tr><td>${own(entry.date || '-')}</td><td>${own(entryLabel(entry, t))}</td>` +
      `<td class="${entry.type === 'bonus' ? 'in' : 'out'}">${entryAmount(entry)}</td></tr>`,
  )
  return [
    `<!doctype html><html dir="${dir}"><head><meta charset="utf-8"><title>${escapeHtmlText(employee.name)}</title>`,
    `<style>${CSS}</style></head><body><h2>${own(employee.name)}</h2>`,
    `<p>${own(settings?.company_name ?? '')} — ${own(todayISO())}</p><table>`,
    row(t('base_salary'), salary),
    row(t('allowances_section'), allowances),
    row(t('gross_salary'), gross),
    row(t('advances_ledger'), advances, 'out'),
    row(t('req_bonus'), bonuses, 'in'),
    row(t('req_penalty'), penalties, 'out'),
    `</table><table><tr><th>${t('date')}</th><th>${t('request_type')}</th><th>${t('amount_label')}</th></tr>`,
    ...entries,
    '</table></body></html>',
  ].join('')
}

export function printEmployeeStatement(...document: Parameters<typeof statementHtml>): void {
  openPrintWindow(statementHtml(...document), { width: 800, height: 1000 }, 300)
}
