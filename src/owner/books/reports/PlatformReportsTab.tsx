/*
 * Shows one chosen report of the operator's books, with fields for its period, quarter or customer
 * and buttons to print or export it. The choices live in the tab's state; figures are fetched for
 * them, buildPlatformReport makes a ReportSpec of these, and the same spec feeds both the screen
 * and the output buttons. Registers differ: their first section brings just columns, and its rows
 * are read from the server, page by page for the screen and in larger pieces for a file.
 */
import { useMemo, useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import { readServerPages, useServerPage, useTypedText } from '../../../foundation/backend/serverPages'
import { FigureRow } from '../../../foundation/dashboard/FigureRow'
import { ChoiceSelect } from '../../../foundation/forms/ChoiceSelect'
import { DateInput } from '../../../foundation/forms/fields'
import { SuggestInput, type Suggestion } from '../../../foundation/forms/SuggestInput'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { ScreenLoading } from '../../../foundation/kit/screens/ScreenLoading'
import { inputCls } from '../../../foundation/kit/theme'
import { ListPage } from '../../../foundation/lists/ListPage'
import { ReportButtons } from '../../../foundation/lists/report/ReportButtons'
import { ReportTable } from '../../../foundation/lists/table/ReportTable'
import type { ReportSection, ReportSpec } from '../../../foundation/paper/reportSpec'
import { todayISO } from '../../../foundation/text/dates'
import { useLanguage } from '../../../foundation/text/language'
import { pickLang } from '../../../foundation/text/pickLang'
import { loadExportAccounts } from '../journal/cashJournal'
import { quarterOf } from '../monthlyFigures'
import { currentLetterhead } from '../publisherLetterhead'
import { bookText } from '../texts'
import { useBooksVersion } from '../useBooks'
import { buildPlatformReport, type ReportChoices } from './platformReports'
import { registerOf } from './registers'
import { PLATFORM_REPORT_KINDS, type PlatformReportKind, WITH_QUARTER, WITHOUT_PERIOD } from './reportKinds'
import { platformReportText } from './texts'
import { useReportFigures } from './useReportFigures'

const PAGE_SIZE = 50
/** Rows that a file reads at a time. */
const PIECE = 10_000

/** The reports of the operator's books, and what his VAT return says. */
export function PlatformReportsTab() {
  const { lang } = useLanguage()
  const [kind, setKind] = useState<PlatformReportKind>('pnl')
  // Set once when the tab mounts, from the first of January up to today: opened on 2026-05-20, it
  // starts with from 2026-01-01, to 2026-05-20 and year 2026.
  const [choices, setChoices] = useState<ReportChoices>(() => {
    const today = todayISO()
    const year = Number(today.slice(0, 4))
    return { from: `${year}-01-01`, to: today, year, quarter: quarterOf(today), customer: '' }
  })
  // Half an address is nobody's.
  const customer = useTypedText(choices.customer.trim()) ?? ''
  // Figures and report go by these choices, while the customer field keeps showing the raw text of
  // choices.customer, spaces included.
  const asked = { ...choices, customer }
  const { figures, onRetry } = useReportFigures(kind, asked)
  // Stays empty until the figures are there; the screen then shows a loading sign and no print or
  // export buttons.
  const report =
    figures &&
    buildPlatformReport(kind, {
      ...figures,
      ...asked,
      lang,
      settings: currentLetterhead(lang),
      today: todayISO(),
      accounts: loadExportAccounts(),
    })
  // The key of output and body mounts them anew when another report is chosen, so that state held
  // in them, such as the page of a register, doesn't carry over to the next report.
  return (
    <div data-testid="acc-reports">
      <ListPage id="rep" title={bookText(lang, 'tab_reports')} onRetry={onRetry}>
        <div className="flex flex-wrap items-center gap-2">
          <ChoiceSelect
            data-testid="rep-kind"
            aria-label={platformReportText(lang, 'report')}
            choices={PLATFORM_REPORT_KINDS}
            value={kind}
            onChoose={setKind}
            className={`${inputCls} w-72! max-w-full`}
          />
          <ReportChoiceFields
            kind={kind}
            choices={choices}
            onChange={changes => setChoices({ ...choices, ...changes })}
          />
          {report && <ReportOutput key={kind} kind={kind} choices={asked} report={report} />}
        </div>
        {report ? <ReportBody key={kind} kind={kind} choices={asked} report={report} /> : <ScreenLoading />}
      </ListPage>
    </div>
  )
}

interface ReportChoiceFieldsProps {
  kind: PlatformReportKind
  choices: ReportChoices
  onChange: (changes: Partial<ReportChoices>) => void
}

/**
 * Looks among the companies first and asks the invoices only when no company matches. A failed
 * call brings no data and counts as no match, so the list is then just shorter or empty.
 */
async function suggestCustomers(text: string): Promise<Suggestion[]> {
  const question = { p_q: text.trim(), p_limit: 8, p_sums: false }
  const companies = await supabase.rpc('tenant_companies_page', question)
  const found = (companies.data?.rows ?? []).map(({ email, company_name }) => [email, company_name] as const)
  if (found.length === 0) {
    // Whoever got an invoice needs no account here.
    const invoices = await supabase.rpc('platform_invoices_page', question)
    for (const { customer_email, customer_name } of invoices.data?.rows ?? [])
      found.push([customer_email, customer_name])
  }
  // The Map leaves one suggestion per email: an email found twice keeps its first place and takes
  // the later name. A name equal to the email gets no label, which would say the same twice.
  return [...new Map(found)].map(([email, name]) => ({
    value: email ?? '',
    label: name && name !== email ? name : undefined,
  }))
}

function ReportChoiceFields({ kind, choices, onChange }: ReportChoiceFieldsProps) {
  const { lang } = useLanguage()
  const thisYear = Number(todayISO().slice(0, 4))
  // A select hands back text, so Number restores the number that choices hold. The prefix is for
  // the eye only: Q2 is shown, 2 is stored.
  const number = (key: 'year' | 'quarter', options: number[], prefix = '') => (
    <select
      data-testid={`rep-${key}`}
      aria-label={platformReportText(lang, key)}
      value={choices[key]}
      onChange={({ target }) => onChange({ [key]: Number(target.value) })}
      className={`${inputCls} w-auto!`}
    >
      {options.map(option => (
        <option key={option} value={option}>
          {prefix}
          {option}
        </option>
      ))}
    </select>
  )
  // The three conditions are independent, so a kind can get dates as well as a quarter. Fields
  // that are hidden keep their choice for the next kind that shows them.
  return (
    <>
      {!WITHOUT_PERIOD.has(kind) &&
        (['from', 'to'] as const).map(key => (
          <DateInput
            key={key}
            required
            aria-label={platformReportText(lang, key)}
            data-testid={`rep-${key}`}
            value={choices[key]}
            onChange={({ target }) => onChange({ [key]: target.value })}
            className="w-40"
          />
        ))}
      {kind === 'cust_stmt' && (
        <span className="w-64 max-w-full">
          <SuggestInput
            dir="ltr"
            inputMode="email"
            data-testid="rep-customer"
            aria-label={platformReportText(lang, 'customer')}
            placeholder={platformReportText(lang, 'choose_customer')}
            value={choices.customer}
            onText={customer => onChange({ customer })}
            suggest={suggestCustomers}
          />
        </span>
      )}
      {WITH_QUARTER.has(kind) && (
        <>
          {number('year', [thisYear - 1, thisYear, thisYear + 1])}
          {number('quarter', [1, 2, 3, 4], 'Q')}
        </>
      )}
    </>
  )
}

interface ShownReport {
  kind: PlatformReportKind
  choices: ReportChoices
  report: ReportSpec
}

/** Prints the report and writes it to files, with all rows of a register. */
function ReportOutput({ kind, choices, report }: ShownReport) {
  // Empty for kinds whose report already has its rows; exportAll is then left out and the buttons
  // have just the report.
  const register = registerOf(kind, choices)
  async function readRegister({ pages, question }: NonNullable<typeof register>) {
    try {
      return await readServerPages(pages, question, { size: PIECE })
    } catch (error) {
      // Telling isn't enough: thrown on, the error keeps the caller from getting a result that it
      // could write as a complete file.
      tellFailure(error)
      throw error
    }
  }
  return (
    <span className="ms-auto">
      <ReportButtons
        report={() => report}
        exportAll={register ? () => readRegister(register) : undefined}
        exportName={`platform-${kind}`}
        testIds={{ print: 'rep-print', xlsx: 'rep-xlsx', csv: 'rep-csv' }}
      />
    </span>
  )
}

function ReportBody({ kind, choices, report }: ShownReport) {
  const { lang } = useLanguage()
  const { title, subtitle, kpis = [], sections = [], notes = [] } = report
  const register = registerOf(kind, choices)
  return (
    <div className="grid grid-cols-1 gap-3">
      {kpis.length > 0 && (
        <FigureRow
          items={kpis.map(({ label, value, tone }, at) => ({
            testId: `rep-kpi-${at}`,
            label: pickLang(label, lang),
            value,
            warn: tone === 'bad',
          }))}
        />
      )}
      {sections.map((section, at) => {
        // Also the React key of its section, so titles within a report must differ and no more
        // than one section may go without.
        const name = pickLang(section.title, lang) || title
        return (
          <section key={name} data-testid={at ? `rep-table-${at}` : 'rep-table'} className="grid grid-cols-1 gap-1.5">
            <h2 className="font-semibold text-slate-900">
              {name}
              {at === 0 && subtitle && (
                <span className="ms-3 font-normal text-slate-600 text-sm">
                  <bdi dir="ltr">{subtitle}</bdi>
                </span>
              )}
            </h2>
            {at === 0 && register ? (
              <RegisterTable section={section} {...register} />
            ) : (
              <ReportTable
                id={at ? `rep-${at}` : 'rep'}
                noExport
                pageSize={PAGE_SIZE}
                columns={section.columns ?? []}
                rows={section.rows ?? []}
                empty={section.empty}
                rowClass={row => ('strong' in row ? 'font-semibold' : undefined)}
              />
            )}
          </section>
        )
      })}
      {kind === 'vat' && (
        <p data-testid="rep-vat-note" className="text-slate-600 text-sm leading-6">
          {notes.slice(1).join(' · ')}
        </p>
      )}
    </div>
  )
}

interface RegisterTableProps extends NonNullable<ReturnType<typeof registerOf>> {
  section: ReportSection
}

/** A register page by page, with the sums of all of them. */
function RegisterTable({ section, pages, question }: RegisterTableProps) {
  const { t } = useLanguage()
  const { p_from, p_to } = question
  // Rebuilt just when a date changes, so a mere render doesn't hand useServerPage a new object to
  // take for a new question.
  const asked = useMemo(() => ({ p_from, p_to }), [p_from, p_to])
  const list = useServerPage(pages, asked, { size: PAGE_SIZE, version: useBooksVersion() })
  // The table holds one page of the rows at a time, and sorting would order that page alone.
  const columns = useMemo(() => (section.columns ?? []).map(column => ({ ...column, noSort: true })), [section.columns])
  // The totals come from the server's summary, as the 50 rows at hand can't give the sums of all
  // pages. Until the count is known, the empty table says that it loads instead of claiming there
  // are no records.
  return (
    <ReportTable
      id="rep"
      noExport
      pageSize={PAGE_SIZE}
      columns={columns}
      rows={list.rows}
      serverPage={{
        total: list.count ?? 0,
        page: list.page,
        setPage: list.setPage,
        totals: list.summary ?? undefined,
      }}
      empty={list.count === null ? t('ss_loading') : section.empty}
    />
  )
}
