import { Notice } from '../../foundation/kit/notices/Notice'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { StatusBadge } from '../../foundation/records/statuses'
import { joinNames } from '../../foundation/text/joinNames'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { RecordedTransfer } from '../payroll/payrollLines'
import { bankByKey } from './salaryTransfer'
import { TRANSFER_STATUSES, transferText } from './texts'

const SQL_TRANSFERS = '20261017500000_payroll_transfers.sql'

/** The transfers of a month that were recorded, below its run. */
export function TransferLog({ transfers }: { transfers: RecordedTransfer[] | null }) {
  const { lang } = useLanguage()
  if (!transfers) {
    return (
      <Notice tone="warn" testId="transfer-notenabled">
        {transferText(lang, 'log_missing')}
        <b dir="ltr">{SQL_TRANSFERS}</b>
      </Notice>
    )
  }
  if (transfers.length === 0) return null
  return (
    <section data-testid="transfer-history" className="mt-3">
      <h2 className="mb-1.5 font-semibold text-slate-900">{transferText(lang, 'log')}</h2>
      <ReportTable id="transfers" noExport columns={transferColumns(lang)} rows={transfers} />
    </section>
  )
}

const transferColumns = (lang: Lang): ReportColumn<RecordedTransfer>[] => [
  {
    key: 'bank_name',
    label: transferText(lang, 'log_bank'),
    strong: true,
    text: ({ bank_key, bank_name }) => bankByKey(bank_key)?.[lang] ?? bank_name,
  },
  { key: 'transferred_on', label: transferText(lang, 'log_date'), type: 'date' },
  { key: 'bank_ref', label: transferText(lang, 'log_ref'), ltr: true },
  { key: 'line_count', label: transferText(lang, 'log_staff'), type: 'num' },
  { key: 'file_total', label: transferText(lang, 'log_total'), type: 'money', strong: true },
  {
    key: 'status',
    label: { ar: 'الحالة', en: 'Status' },
    text: ({ status }) => TRANSFER_STATUSES[status][lang],
    render: ({ status, diff, rejected }) => (
      <span className="inline-flex flex-wrap items-center gap-2">
        <StatusBadge of={TRANSFER_STATUSES} status={status} />
        {Boolean(diff) && <bdi className="text-rose-700">{SAR(diff)}</bdi>}
        {rejected.length > 0 && (
          <span>
            {transferText(lang, 'log_returned')}
            {joinNames(
              rejected.map(({ name }) => name),
              lang,
            )}
          </span>
        )}
      </span>
    ),
  },
]
