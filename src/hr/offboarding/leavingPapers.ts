import type { Employee, OffboardingCase } from '../../foundation/backend/schema'
import { companyNameIn, keyValueRowsHtml, letterheadHtml, signaturesHtml } from '../../foundation/paper/letterhead'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { escapeHtmlText } from '../../foundation/text/html'
import type { Lang } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { leavingText, OFFBOARDING_REASONS } from './texts'

type Settings = LetterheadSettings | null

/** What somebody who leaves is paid, line by line, for both sides to sign. */
export function settlementHtml(leaving: OffboardingCase, settings: Settings, lang: Lang): string {
  const text = (key: Parameters<typeof leavingText>[1]) => leavingText(lang, key)
  const facts = keyValueRowsHtml([
    [text('employee'), leaving.employee_name],
    [text('reason'), OFFBOARDING_REASONS[leaving.reason][lang]],
    [text('hire_date'), leaving.hire_date],
    [text('last_day'), leaving.last_day],
    [text('years'), leaving.years_of_service && formatInt(leaving.years_of_service)],
    [text('wage'), leaving.final_wage && SAR(leaving.final_wage)],
  ])
  const dues = keyValueRowsHtml([
    [text('award'), SAR(leaving.eosb_amount)],
    [text('deductions'), SAR(leaving.deductions)],
  ])
  const net = `<tr class="total"><td>${text('net')}</td><td>${SAR(leaving.net_amount)}</td></tr>`
  return letterheadHtml({
    title: text('settlement'),
    settings: settings ?? undefined,
    lang,
    isLetter: true,
    body: [
      `<table><tbody>${facts}</tbody></table><table><tbody>${dues}${net}</tbody></table>`,
      `<p class="note">${text('receipt')}</p>`,
      signaturesHtml([text('employee'), text('hr'), text('general_manager')]),
    ].join(''),
  })
}

/** For whom somebody worked, as what and how long. */
export function experienceCertificateHtml(
  leaving: Pick<OffboardingCase, 'employee_name' | 'hire_date' | 'last_day'>,
  employee: Pick<Employee, 'job_title'> | undefined,
  settings: Settings,
  lang: Lang,
): string {
  const text = (key: Parameters<typeof leavingText>[1]) => leavingText(lang, key)
  const bold = (value: string | null | undefined) => `<b><bdi>${escapeHtmlText(value || '—')}</bdi></b>`
  const day = (value: string | null) => `<b class="day">${escapeHtmlText(value ?? '—')}</b>`
  const sentence = fillTemplate(text('certifies'), {
    company: `<bdi>${escapeHtmlText(companyNameIn(lang, settings) || text('the_company'))}</bdi>`,
    name: bold(leaving.employee_name),
    job: bold(employee?.job_title),
    from: day(leaving.hire_date),
    to: day(leaving.last_day),
  })
  return letterheadHtml({
    title: text('certificate'),
    settings: settings ?? undefined,
    lang,
    isLetter: true,
    body: `<p class="letter">${sentence}</p>${signaturesHtml([text('hr'), text('general_manager')])}`,
  })
}
