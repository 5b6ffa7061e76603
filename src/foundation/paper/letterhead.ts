import { isMissing } from '../lists/table/columns'
import { todayISO } from '../text/dates'
import { escapeHtmlText, safeImageSrc } from '../text/html'
import { inBoth } from '../text/labelIn'
import { endWithRows, PAGE_COUNTER, pageThatShrinks } from './reportCss'
import { REPORT_LABELS, textHtml } from './reportHtml'
import type { LetterheadSettings } from './reportSpec'

const css = (size: string) => `
@page { size: ${size}; margin: 12mm 12mm 14mm; ${PAGE_COUNTER} }
* { box-sizing: border-box; }
html { print-color-adjust: exact; -webkit-print-color-adjust: exact; }
body { margin: 0; font: 12.5px/1.6 Tahoma, "Segoe UI", Arial, sans-serif; color: #1e293b; }
main { text-align: left; }
[dir=rtl] main { text-align: right; }
${pageThatShrinks('main')}
${endWithRows('.sign, footer')}
header { display: flex; align-items: center; gap: 14px; padding-bottom: 10px; border-bottom: 2px solid #4a2fe0; }
header img { max-width: 150px; height: 62px; object-fit: contain; }
.co { flex: 1; font-size: 17px; font-weight: bold; color: #2a1b9a; }
.meta { max-width: 50%; font-size: 10.5px; color: #475569; }
h1 { margin: 14px 0; padding: 8px 12px; border-radius: 6px; background: #f5f3ff; font-size: 17px; color: #2a1b9a;
  text-align: center; }
table { width: 100%; border-collapse: collapse; margin-bottom: 12px; }
thead { display: table-header-group; }
tr { break-inside: avoid; }
th, td { padding: 6px 9px; border: 1px solid #e2e8f0; text-align: inherit; unicode-bidi: plaintext; }
th { background: #ede9fe; color: #2a1b9a; }
.k { width: 30%; background: #f8fafc; font-weight: bold; }
.total { background: #ede9fe; font-weight: bold; }
.note { color: #64748b; }
.letter { margin: 48px 12px 24px; font-size: 16px; line-height: 2.2; }
.award { display: grid; flex: 1; align-content: center; margin: 10px 0; padding: 22px 40px; border: 6px double #4a2fe0;
  border-radius: 6px; font-size: 17px; line-height: 2; text-align: center; }
.award p { margin: 0; }
.award big { font-size: 32px; font-weight: bold; color: #2a1b9a; }
main + main { break-before: page; }
/* A letter takes its page as a whole, however short it is; the margins leave this much of A4. */
.whole { display: flex; flex-direction: column; min-height: ${size.includes('landscape') ? 182 : 269}mm; }
.whole footer { margin-top: auto; }
.whole .sign { margin: 80px 0 40px; }
.day, bdi[dir=ltr] { direction: ltr; unicode-bidi: isolate; white-space: nowrap; }
.sign { display: flex; justify-content: space-around; gap: 28px; margin-top: 48px; break-inside: avoid; }
.sign div { flex: 1; max-width: 200px; padding-top: 5px; border-top: 1px solid #94a3b8; text-align: center; }
footer { display: flex; justify-content: space-between; gap: 14px; margin-top: 20px; padding-top: 6px;
  border-top: 1px solid #e2e8f0; font-size: 10px; color: #64748b; }
@media screen { body { max-width: 900px; margin: 0 auto; padding: 24px; } }
`

/** Table rows of the pairs that have a value, for the body of a letterhead document. */
export const keyValueRowsHtml = (pairs: [label: string, value: unknown][]): string =>
  pairs
    .filter(([, value]) => !isMissing(value))
    .map(([label, value]) => `<tr><td class="k">${escapeHtmlText(label)}</td><td>${textHtml(value)}</td></tr>`)
    .join('')

/** Places to sign at the end of a letterhead document, side by side. */
export const signaturesHtml = (signers: string[]): string =>
  `<div class="sign">${signers.map(signer => `<div>${escapeHtmlText(signer)}</div>`).join('')}</div>`

interface LetterheadDocument {
  title: string
  settings?: LetterheadSettings
  lang?: string
  /** Markup; whoever writes it escapes it, as in the footer. */
  body: string
  /** A paper size, as CSS names it. */
  size?: string
  footer?: string
  /** The company's details are named in Arabic and English. */
  bilingual?: boolean
  /** Its foot stands at that of the page, as on a letter. */
  isLetter?: boolean
}

/** What the company calls itself in the language of a letter. */
export const companyNameIn = (lang: string | undefined, settings: LetterheadSettings | null | undefined): string =>
  (lang === 'en' && settings?.company_name_en) || settings?.company_name || ''

function pageHtml({ title, settings = {}, body, lang, footer, bilingual, isLetter }: LetterheadDocument): string {
  const language = lang === 'en' ? 'en' : 'ar'
  const named = (label: 'tax' | 'cr' | 'addr' | 'tel') =>
    bilingual ? inBoth(language, one => REPORT_LABELS[one][label]) : REPORT_LABELS[language][label]
  const { tax_number, cr_number, address, phone, email } = settings
  const logo = safeImageSrc(settings.logo)
  const company = escapeHtmlText(companyNameIn(lang, settings))
  const own = (text: unknown) => `<bdi>${escapeHtmlText(text)}</bdi>`
  const meta = [
    [tax_number && `${named('tax')}: ${own(tax_number)}`, cr_number && `${named('cr')}: ${own(cr_number)}`],
    [address && `${named('addr')}: ${own(address)}`],
    [phone && `${named('tel')}: ${own(phone)}`, email && own(email)],
  ]
  return [
    `<main${isLetter ? ' class="whole"' : ''}><header>${logo && `<img src="${logo}" alt="">`}<div class="co">${company}</div><div class="meta">`,
    meta
      .map(parts => parts.filter(Boolean).join(' · '))
      .filter(Boolean)
      .join('<br>'),
    `</div></header><h1>${textHtml(title)}</h1>${body}`,
    `<footer><span>${company}</span><span>${footer || 'NAVO ERP'}</span><span>${todayISO()}</span></footer></main>`,
  ].join('')
}

/** A voucher, a statement or a letter on the company's paper. */
export const letterheadHtml = (page: LetterheadDocument): string => lettersHtml([page])

/** Several of the same kind in one print job, each on a page of its own. */
export function lettersHtml(pages: [LetterheadDocument, ...LetterheadDocument[]]): string {
  const [{ title, size = 'A4', lang }] = pages
  return [
    `<!doctype html><html dir="${lang === 'en' ? 'ltr' : 'rtl'}" lang="${lang === 'en' ? 'en' : 'ar'}">`,
    `<head><meta charset="utf-8"><title>${escapeHtmlText(title)}</title><style>${css(size)}</style></head><body>`,
    ...pages.map(pageHtml),
    '</body></html>',
  ].join('')
}
