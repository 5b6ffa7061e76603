import { useMemo, useState } from 'react'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { primaryBtnCls } from '../../../foundation/kit/theme'
import { ListPage } from '../../../foundation/lists/ListPage'
import { ReportButtons } from '../../../foundation/lists/report/ReportButtons'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { ReportTable } from '../../../foundation/lists/table/ReportTable'
import type { ReportSpec } from '../../../foundation/paper/reportSpec'
import { type StatusTable, statusColumn } from '../../../foundation/records/statuses'
import { todayISO } from '../../../foundation/text/dates'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { textIn } from '../../../foundation/text/lookup'
import { NotRead } from '../NotRead'
import { currentLetterhead } from '../publisherLetterhead'
import { useBookFigures, useVatEffective } from '../useBooks'
import type { CheckFinding } from './jsonColumns'
import { CHECK_LABELS, checkText } from './texts'
import { countIn, stateOf, verdictOf } from './verdict'

const STATES: StatusTable<CheckFinding['severity'] | 'ok'> = {
  error: { ar: 'خطأ', en: 'Error', tone: 'risk' },
  warn: { ar: 'مراجعة', en: 'Review', tone: 'warn' },
  info: { ar: 'معلومة', en: 'Info', tone: 'none' },
  ok: { ar: 'سليم', en: 'OK', tone: 'good' },
}

/** Whether the books agree with each other: invoices, payments, statements and partners. */
export function AccountingCheckTab() {
  const { lang, t } = useLanguage()
  const [running, setRunning] = useState(false)
  const { figures, error, reload } = useBookFigures('platform_accounting_check', { p_vat_effective: useVatEffective() })
  const findings = error ? null : figures
  const columns = useMemo(() => columnsIn(lang), [lang])
  const verdict = findings && verdictOf(findings, lang)

  async function run() {
    setRunning(true)
    await reload()
    setRunning(false)
  }
  return (
    <div data-testid="acc-check">
      <ListPage
        id="chk"
        title={checkText(lang, 'title')}
        actions={
          <button
            type="button"
            data-testid="chk-run"
            disabled={running || !(figures || error)}
            onClick={run}
            className={primaryBtnCls}
          >
            {checkText(lang, 'run')}
          </button>
        }
        notices={
          <>
            {error && <NotRead error={error} missing={checkText(lang, 'not_run')} testId="chk-sql-missing" />}
            {verdict && (
              <Notice tone={verdict.tone} role="status" testId="chk-verdict">
                {verdict.text}
              </Notice>
            )}
          </>
        }
      >
        {!error && (
          <div data-testid="chk-table">
            <ReportTable
              id="chk"
              rowKey="check_key"
              columns={columns}
              rows={findings ?? []}
              empty={findings ? undefined : t('ss_loading')}
              noOptions
              output={
                <ReportButtons
                  report={() => checkReport(findings ?? [], lang)}
                  exportName="reconciliation-check"
                  disabled={!findings}
                  testIds={{ print: 'chk-print', xlsx: 'chk-xlsx' }}
                />
              }
              rowProps={({ check_key }) => ({ 'data-testid': `chk-${check_key}` })}
            />
          </div>
        )}
      </ListPage>
    </div>
  )
}

const columnsIn = (lang: Lang): ReportColumn<CheckFinding>[] => [
  {
    key: 'check_key',
    label: checkText(lang, 'check'),
    strong: true,
    noSort: true,
    text: ({ check_key }) => textIn(CHECK_LABELS.table, lang, check_key),
  },
  { ...statusColumn(STATES, lang, stateOf), noSort: true },
  { key: 'n', label: checkText(lang, 'count'), type: 'num', noSort: true },
  { key: 'amount', label: checkText(lang, 'amount'), type: 'money', noSort: true },
]

/** The findings as they stand on the screen. */
function checkReport(findings: CheckFinding[], lang: Lang): ReportSpec {
  const [errors, reviews] = [countIn(findings, 'error'), countIn(findings, 'warn')]
  const columns = columnsIn(lang).map(column =>
    column.key === 'amount' ? { ...column, label: checkText(lang, 'amount_sar') } : column,
  )
  return {
    title: checkText(lang, 'document'),
    subtitle: todayISO(),
    lang,
    settings: currentLetterhead(lang),
    orientation: 'portrait',
    kpis: [
      { label: checkText(lang, 'errors'), value: `${errors}`, tone: errors > 0 ? 'bad' : 'good' },
      { label: checkText(lang, 'reviews'), value: `${reviews}` },
    ],
    sections: [{ title: checkText(lang, 'results'), columns, rows: findings }],
  }
}
