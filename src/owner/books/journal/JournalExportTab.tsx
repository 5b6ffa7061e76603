import { useMemo, useState } from 'react'
import { DashCard } from '../../../foundation/dashboard/DashCard'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { DateInput } from '../../../foundation/forms/fields'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Badge } from '../../../foundation/kit/Badge'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { inputCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { ListPage } from '../../../foundation/lists/ListPage'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { ReportTable } from '../../../foundation/lists/table/ReportTable'
import { printWhenReady } from '../../../foundation/paper/printWhenReady'
import { reportSpecHtml } from '../../../foundation/paper/reportHtml'
import type { ReportSpec } from '../../../foundation/paper/reportSpec'
import { publisherStore } from '../../../foundation/reference/publisher'
import { downloadFile } from '../../../foundation/sheets/download'
import { downloadReportCsv } from '../../../foundation/sheets/reportCsv'
import { downloadReportXlsx } from '../../../foundation/sheets/styledWorkbook'
import { useStore } from '../../../foundation/store'
import { todayISO } from '../../../foundation/text/dates'
import { fillCounts } from '../../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { formatAmount } from '../../../foundation/text/numbers'
import { currentLetterhead } from '../publisherLetterhead'
import { ownerAudit, useBookFigures, useVatEffective } from '../useBooks'
import {
  ACCOUNT_KEYS,
  accountCode,
  type CashJournalEntry,
  cashJournal,
  EXPORT_ACCOUNTS,
  type JournalRow,
  journalRows,
  loadExportAccounts,
  type StoredAccounts,
  storeExportAccounts,
  trialBalance,
} from './cashJournal'
import { readJournal } from './readJournal'
import { journalText } from './texts'

const PREVIEWED = 80
const FORMATS = ['csv', 'xlsx', 'json', 'print'] as const

/** The books as journal entries, for the accountants' own program. */
export function JournalExportTab() {
  const { lang, t } = useLanguage()
  const [from, setFrom] = useState(() => `${todayISO().slice(0, 4)}-01-01`)
  const [to, setTo] = useState(todayISO)
  const [accounts, setAccounts] = useState(loadExportAccounts)
  const [busy, setBusy] = useState(false)
  const company = useStore(publisherStore, ({ currentPublisherInfo }) => currentPublisherInfo.name_ar)
  // The Arabic sentence says "company" itself.
  const basis = journalText(lang, 'basis') + (lang === 'ar' ? ` ${company.replace(/^شركة /, '')}` : '')

  const period = { p_from: from, p_to: to, p_vat_effective: useVatEffective() }
  const asked = from && to ? period : null
  const sums = useBookFigures('platform_journal_sums', asked)
  const first = useBookFigures('platform_journal', asked && { ...period, p_limit: PREVIEWED })
  const totals = trialBalance(sums.figures ?? [], accounts, lang)
  const count = (sums.figures ?? []).reduce((entries, sum) => entries + sum.count, 0)
  const rows = useMemo(
    () => journalRows(cashJournal(first.figures ?? [], accounts, lang)).slice(0, PREVIEWED),
    [first.figures, accounts, lang],
  )
  const columns = useMemo(() => previewColumns(lang), [lang])

  function keepAccounts(changed: StoredAccounts) {
    storeExportAccounts(changed)
    setAccounts(changed)
  }

  const readEntries = async () => cashJournal(await readJournal(period), accounts, lang)

  async function write(format: 'csv' | 'xlsx' | 'json') {
    const entries = await readEntries()
    if (format === 'json') downloadJson(entries, { from, to }, accounts)
    else if (format === 'csv') downloadReportCsv(journalReport(entries, { from, to }, lang), 'journal')
    else await downloadReportXlsx(journalReport(entries, { from, to }, lang), 'journal')
    ownerAudit('journal_export', format, { entries: entries.length })
  }

  async function produce(format: (typeof FORMATS)[number]) {
    setBusy(true)
    const producing =
      format === 'print'
        ? printWhenReady(async () => reportSpecHtml(journalReport(await readEntries(), { from, to }, lang)))
        : write(format)
    await producing.catch(tellFailure)
    setBusy(false)
  }

  const labels = { csv: 'CSV', xlsx: 'Excel', json: 'JSON', print: journalText(lang, 'print') }
  return (
    <div data-testid="acc-export" className="grid grid-cols-1 gap-3">
      <ListPage
        id="ex"
        title={journalText(lang, 'hand_off')}
        notices={<Notice tone="info">{`${basis}. ${journalText(lang, 'explanation')}`}</Notice>}
        onRetry={sums.onRetry ?? first.onRetry}
      >
        <div data-testid="ex-preview">
          <ReportTable
            id="ex"
            noExport
            pageSize={20}
            columns={columns}
            rows={rows}
            empty={first.figures || !asked ? journalText(lang, 'none') : t('ss_loading')}
            output={FORMATS.map(format => (
              <button
                key={format}
                type="button"
                data-testid={`ex-${format}`}
                disabled={busy || count === 0}
                onClick={() => produce(format)}
                className={secondaryBtnCls}
              >
                {labels[format]}
              </button>
            ))}
            toolbar={
              <>
                {(
                  [
                    ['from', from, setFrom],
                    ['to', to, setTo],
                  ] as const
                ).map(([key, date, change]) => (
                  <DateInput
                    key={key}
                    required
                    aria-label={journalText(lang, key)}
                    data-testid={`ex-${key}`}
                    value={date}
                    onChange={({ target }) => change(target.value)}
                    className="w-40"
                  />
                ))}
                {sums.figures && (
                  <span data-testid="ex-balance">
                    <Badge
                      tone={totals.balanced ? 'good' : 'risk'}
                      text={`${journalText(lang, totals.balanced ? 'balanced' : 'unbalanced')} · ${fillCounts(journalText(lang, 'entries'), { n: count })}`}
                    />
                  </span>
                )}
              </>
            }
          />
        </div>
      </ListPage>
      <DashCard testId="ex-accounts" title={journalText(lang, 'codes')}>
        <div className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-3 xl:grid-cols-5">
          {ACCOUNT_KEYS.map(key => (
            <FieldLabel key={key} label={EXPORT_ACCOUNTS[key][lang]}>
              <input
                dir="ltr"
                data-testid={`ex-code-${key}`}
                value={accounts[key]?.code ?? EXPORT_ACCOUNTS[key].code}
                onChange={({ target }) => keepAccounts({ ...accounts, [key]: { code: target.value } })}
                className={inputCls}
              />
            </FieldLabel>
          ))}
        </div>
      </DashCard>
    </div>
  )
}

const journalColumns = (lang: Lang): ReportColumn<JournalRow>[] => [
  { key: 'no', label: journalText(lang, 'no'), ltr: true },
  { key: 'date', label: journalText(lang, 'date'), type: 'date' },
  { key: 'ref', label: journalText(lang, 'ref'), ltr: true },
  { key: 'description', label: journalText(lang, 'description') },
  { key: 'account', label: journalText(lang, 'account'), ltr: true, strong: true },
  { key: 'name', label: journalText(lang, 'name') },
  { key: 'debit', label: journalText(lang, 'debit'), type: 'money', total: 'sum' },
  { key: 'credit', label: journalText(lang, 'credit'), type: 'money', total: 'sum' },
]

/** Fewer than files have, and nothing on the side where nothing stands. */
const previewColumns = (lang: Lang): ReportColumn<JournalRow>[] => [
  { key: 'no', label: journalText(lang, 'no'), ltr: true, noSort: true },
  { key: 'date', label: journalText(lang, 'date'), type: 'date', noSort: true },
  {
    key: 'account',
    label: journalText(lang, 'account'),
    strong: true,
    noSort: true,
    text: ({ account, name }) => `${account} · ${name}`,
  },
  ...(['debit', 'credit'] as const).map(
    (key): ReportColumn<JournalRow> => ({
      key,
      label: journalText(lang, key),
      type: 'money',
      noSort: true,
      value: row => row[key] || null,
    }),
  ),
]

interface Period {
  from: string
  to: string
}

function journalReport(entries: CashJournalEntry[], period: Period, lang: Lang): ReportSpec {
  const rows = journalRows(entries)
  const total = (side: 'debit' | 'credit') => rows.reduce((sum, row) => sum + Math.round(row[side] * 100), 0) / 100
  const [debit, credit] = [total('debit'), total('credit')]
  return {
    title: journalText(lang, 'title'),
    subtitle: ltr(`${period.from} → ${period.to}`),
    lang,
    settings: currentLetterhead(lang),
    orientation: 'landscape',
    period,
    kpis: [
      { label: journalText(lang, 'count'), value: entries.length },
      { label: journalText(lang, 'total_debit'), value: formatAmount(debit) },
      {
        label: journalText(lang, 'total_credit'),
        value: formatAmount(credit),
        tone: Math.abs(debit - credit) < 0.011 ? 'good' : 'bad',
      },
    ],
    sections: [{ columns: journalColumns(lang), rows, empty: journalText(lang, 'no_entries') }],
  }
}

function downloadJson(entries: CashJournalEntry[], { from, to }: Period, accounts: StoredAccounts): void {
  const { name_ar, vat_number, cr_number } = publisherStore.get().currentPublisherInfo
  const journal = {
    company: { name: name_ar, vat_number, cr_number },
    currency: 'SAR',
    basis: 'cash',
    from,
    to,
    accounts: Object.fromEntries(ACCOUNT_KEYS.map(key => [key, accountCode(accounts, key)])),
    entries,
  }
  downloadFile(JSON.stringify(journal, null, 2), 'application/json', `journal-${from}_${to}.json`)
}
