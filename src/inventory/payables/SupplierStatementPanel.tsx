import { useMemo, useRef, useState } from 'react'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { cardCls } from '../../foundation/kit/theme'
import { PeriodFields } from '../../foundation/lists/filters/PeriodFields'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { ReportButtons } from '../../foundation/lists/report/ReportButtons'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { mergeReportExtension } from '../../foundation/paper/reportExtension'
import type { ReportSpec } from '../../foundation/paper/reportSpec'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { textOrder } from '../../foundation/text/order'
import type { SupplierStatement } from '../jsonColumns'
import { useSupplierFigures } from './supplierFigures'
import { statementSection, supplierStatementSpec } from './supplierStatementSpec'
import { statementText } from './texts'

interface SupplierStatementPanelProps {
  /** Empty until one is chosen. */
  account: string
  setAccount: (account: string) => void
}

/** The account of one supplier, on the screen and on paper. */
export function SupplierStatementPanel({ account, setAccount }: SupplierStatementPanelProps) {
  const { lang } = useLanguage()
  const [period, setPeriod] = useState(() => ({ from: `${todayISO().slice(0, 4)}-01-01`, to: todayISO() }))
  // What the list of balances asks for when it opens, so that both wait for one answer.
  const { figures: all } = useSupplierFigures('supplier_balances', { p_from: null, p_to: todayISO() })
  const accounts = useMemo(
    () =>
      (all ?? [])
        .map(({ account, supplier }) => ({ value: account, label: supplier }))
        .sort((a, b) => textOrder.compare(a.label, b.label)),
    [all],
  )
  const find = useMemo(() => findAmong(accounts), [accounts])
  const supplier = accounts.find(({ value }) => value === account)?.label

  return (
    <section data-testid="sup-statement" className="grid grid-cols-1 gap-3">
      <PageHeading title={statementText(lang, 'title')} />
      <div className="flex flex-wrap items-center gap-2 sm:gap-3">
        <div className="w-full sm:w-72">
          <FindInput
            data-testid="supst-supplier"
            aria-label={statementText(lang, 'supplier')}
            placeholder={statementText(lang, 'supplier')}
            value={account}
            nameOf={() => supplier}
            find={find}
            onFound={setAccount}
          />
        </div>
        <PeriodFields id="supst" period={period} onChange={setPeriod} />
      </div>
      {account ? (
        <Statement key={account} account={account} supplier={supplier} period={period} />
      ) : (
        <div data-testid="supst-none" className={cardCls}>
          <EmptyNote text={statementText(lang, 'choose')} />
        </div>
      )}
    </section>
  )
}

const NOTHING: SupplierStatement = {
  opening: 0,
  closing: 0,
  rows: [],
  totals: { debit: 0, credit: 0, bills: 0, payments: 0, returns: 0 },
}

interface StatementProps {
  account: string
  supplier?: string
  period: DateRange
}

function Statement({ account, supplier = '', period }: StatementProps) {
  const { t, lang } = useLanguage()
  const question = { p_supplier: account, p_from: period.from || null, p_to: period.to || null }
  const { figures, failed, retry } = useSupplierFigures('supplier_statement', question)
  const shown = useRef<() => ReportSpec>(null)
  const section = useMemo(() => statementSection(figures ?? NOTHING, lang), [figures, lang])

  if (!figures) {
    if (failed) return <NotLoaded id="supst" onRetry={retry} />
    return (
      <div className={cardCls}>
        <EmptyNote text={t('ss_loading')} />
      </div>
    )
  }
  const document = () =>
    supplierStatementSpec({ supplier, statement: figures, period, settings: reportSettings(), lang })
  return (
    <ReportTable
      id="supst-table"
      noExport
      optionsOnly
      index
      rowKey=""
      specRef={shown}
      columns={section.columns}
      rows={section.rows}
      opening={section.opening}
      closing={section.closing}
      empty={section.empty}
      toolbar={
        <ReportButtons
          report={() => mergeReportExtension(document(), shown.current)}
          plainReport={document}
          exportName={`supplier-statement-${supplier}`}
          testIds={{ print: 'supst-print', xlsx: 'supst-xlsx', csv: 'supst-csv' }}
        />
      }
    />
  )
}
