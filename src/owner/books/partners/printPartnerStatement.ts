import type { PartnerLedgerEntry, PlatformPartner } from '../../../foundation/backend/schema'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { printReportSpec } from '../../../foundation/paper/printReport'
import type { Lang } from '../../../foundation/text/language'
import { formatAmount } from '../../../foundation/text/numbers'
import { currentLetterhead } from '../publisherLetterhead'
import { PARTNER_ENTRY_KINDS, partnerStatement } from './partnerStatements'
import { partnerText } from './texts'

type StatementRow = ReturnType<typeof partnerStatement>['rows'][number]

/** Prints a partner's account; false when the browser refused the window. */
export function printPartnerStatement(partner: PlatformPartner, entries: PartnerLedgerEntry[], lang: Lang): boolean {
  const { rows, closing, shares, withdrawals } = partnerStatement(entries, partner.id)
  const columns: ReportColumn<StatementRow>[] = [
    { key: 'entry_date', label: partnerText(lang, 'date'), type: 'date' },
    { key: 'kind', label: partnerText(lang, 'kind'), text: ({ kind }) => PARTNER_ENTRY_KINDS[kind][lang] },
    { key: 'reference', label: partnerText(lang, 'ref') },
    { key: 'note', label: partnerText(lang, 'note') },
    { key: 'amount', label: partnerText(lang, 'amount'), type: 'money' },
    { key: 'balance', label: partnerText(lang, 'balance'), type: 'money', strong: true },
  ]
  return printReportSpec({
    title: partnerText(lang, 'statement_title'),
    subtitle: partner.name,
    lang,
    settings: currentLetterhead(lang),
    orientation: 'portrait',
    kpis: [
      { label: PARTNER_ENTRY_KINDS.profit_share, value: formatAmount(shares) },
      { label: PARTNER_ENTRY_KINDS.withdrawal, value: formatAmount(withdrawals) },
      { label: partnerText(lang, 'owed'), value: formatAmount(closing), tone: closing >= 0 ? 'good' : 'bad' },
    ],
    sections: [{ columns, rows, empty: '—' }],
    notes: [partnerText(lang, 'statement_note')],
  })
}
