import { type ReactNode, useMemo } from 'react'
import { Badge } from '../../foundation/kit/Badge'
import type { FirstRecord } from '../../foundation/kit/notices/EmptyState'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { formatValue, type ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { voucherText } from './texts'
import { type ListedVoucher, PAGE_SIZE, type useVoucherPage } from './voucherPages'

interface VoucherTableProps {
  id: string
  vouchers: ReturnType<typeof useVoucherPage>
  /** Only what tells a voucher from others. */
  brief?: boolean
  period?: DateRange
  toolbar?: ReactNode
  first?: FirstRecord | false
  rowActions: (voucher: ListedVoucher) => ReactNode
}

export function VoucherTable({ id, vouchers, brief = false, period, toolbar, first, rowActions }: VoucherTableProps) {
  const { t, lang } = useLanguage()
  const columns = useMemo(
    () => voucherColumns(lang).filter(({ key }) => !brief || !['method', 'status'].includes(key)),
    [lang, brief],
  )
  if (vouchers.error && vouchers.count === null) return <NotLoaded id={id} onRetry={vouchers.retry} />
  return (
    <ReportTable
      id={id}
      title={voucherText(lang, 'register')}
      exportName="vouchers"
      noExport={brief}
      index={!brief}
      pageSize={PAGE_SIZE}
      columns={columns}
      rows={vouchers.rows}
      totalWhere={({ _muted }) => !_muted}
      empty={vouchers.count === null ? t('ss_loading') : undefined}
      first={first}
      period={period}
      toolbar={toolbar}
      serverPage={{
        total: vouchers.count ?? 0,
        page: vouchers.page,
        setPage: vouchers.setPage,
        totals: { signed: vouchers.summary?.amount },
        sort: vouchers.sort,
        onSort: vouchers.onSort,
      }}
      exportAll={vouchers.readAll}
      rowProps={({ number }) => ({ 'data-testid': `voucher-${number}` })}
      rowActions={rowActions}
    />
  )
}

const voucherColumns = (lang: Lang): ReportColumn<ListedVoucher>[] => [
  { key: 'number', label: voucherText(lang, 'number'), strong: true, ltr: true, card: 'plain' },
  { key: 'date', label: voucherText(lang, 'date'), type: 'date', ltr: true, card: 'plain' },
  {
    key: 'party_name',
    label: voucherText(lang, 'party'),
    card: 'name',
    text: ({ party_name, party_type }) => `${party_name} (${voucherText(lang, party_type ?? 'other')})`,
    render: ({ party_name, party_type }) => (
      <>
        <bdi className="block w-fit">{party_name}</bdi>
        <span className="font-normal text-slate-500 text-xs">{voucherText(lang, party_type ?? 'other')}</span>
      </>
    ),
  },
  { key: 'purpose', label: voucherText(lang, 'purpose') },
  {
    key: 'method',
    label: voucherText(lang, 'method'),
    card: 'none',
    text: ({ method }) => voucherText(lang, method),
  },
  {
    key: 'signed',
    label: voucherText(lang, 'amount'),
    type: 'money',
    total: 'sum',
    value: ({ signed }) => signed,
    render: ({ signed }) => `${signed > 0 ? '+' : ''}${formatValue('money', signed)}`,
  },
  {
    key: 'status',
    label: voucherText(lang, 'status'),
    card: 'plain',
    text: ({ kind, _muted }) => voucherText(lang, _muted ? 'void' : kind),
    render: ({ kind, _muted }) => (
      <Badge
        tone={_muted ? 'off' : kind === 'receipt' ? 'good' : 'warn'}
        text={voucherText(lang, _muted ? 'void' : kind)}
      />
    ),
  },
]
