import { useMemo } from 'react'
import { supabase } from '../../../foundation/backend/client'
import type { PlatformProfitPeriod } from '../../../foundation/backend/schema'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { TwoLines } from '../../../foundation/kit/TwoLines'
import { CrudRowActions } from '../../../foundation/lists/crud/CrudRowActions'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { ReportTable } from '../../../foundation/lists/table/ReportTable'
import { statusColumn } from '../../../foundation/records/statuses'
import { fillTemplate, unbroken } from '../../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { apart, ltr } from '../../../foundation/text/ltr'
import { formatAmount, formatMoney } from '../../../foundation/text/numbers'
import { newestFirst } from '../../../foundation/text/order'
import { booksChanged, useBookFigures, useBookTable, useVatEffective } from '../useBooks'
import type { ProfitSplitRow } from './jsonColumns'
import { PERIOD_STATUSES } from './partnerStatements'
import { partnerText } from './texts'

/** Periods whose profit is shared, the latest first. A draft can be closed or deleted; closed it stays. */
export function ProfitPeriods() {
  const { lang, t } = useLanguage()
  const { rows, loading } = useBookTable('platform_profit_periods')
  const periods = useMemo(() => rows.toSorted((a, b) => newestFirst(a.period_from, b.period_from)), [rows])
  const p_vat_effective = useVatEffective()
  const { figures: changed } = useBookFigures('platform_changed_periods', { p_vat_effective })
  const columns = useMemo(() => columnsIn(lang, changed ?? {}), [lang, changed])

  const finished = (error: unknown, done: 'closed' | 'period_deleted') => {
    if (error) tellFailure(error)
    else showToast(partnerText(lang, done), 'success')
    booksChanged(error)
    return !error
  }
  const close = async ({ id }: PlatformProfitPeriod) =>
    finished((await supabase.rpc('platform_close_profit_period', { p_id: id, p_vat_effective })).error, 'closed')
  const remove = async ({ id }: PlatformProfitPeriod) =>
    finished((await supabase.from('platform_profit_periods').delete().eq('id', id)).error, 'period_deleted')

  return (
    <section data-testid="period-table" className="grid grid-cols-1 gap-1.5">
      <h2 className="font-semibold text-slate-900">{partnerText(lang, 'periods')}</h2>
      {periods.some(({ id }) => changed?.[id] !== undefined) && (
        <Notice tone="warn" testId="periods-changed">
          {partnerText(lang, 'periods_changed')}
        </Notice>
      )}
      <ReportTable
        id="period"
        noExport
        columns={columns}
        rows={periods}
        empty={loading ? t('ss_loading') : partnerText(lang, 'no_periods')}
        rowProps={({ id }) => ({ 'data-testid': `period-${id}` })}
        rowActions={period =>
          period.status === 'draft' && (
            <CrudRowActions
              id="period"
              row={period}
              actions={[
                {
                  key: 'close',
                  label: partnerText(lang, 'close_period'),
                  onClick: close,
                  asks: partnerText(lang, 'closes_for_good'),
                },
              ]}
              onDelete={remove}
            />
          )
        }
      />
    </section>
  )
}

const shareText = ({ name, amount }: ProfitSplitRow) => `${apart(name)} ${unbroken(formatMoney(amount))}`

/** `changed`: the profit that the books say by now, where it is another one. */
const columnsIn = (lang: Lang, changed: Record<string, number>): ReportColumn<PlatformProfitPeriod>[] => {
  const columns: ReportColumn<PlatformProfitPeriod>[] = [
    {
      key: 'label',
      label: partnerText(lang, 'period'),
      strong: true,
      card: 'name',
      text: ({ label }) => label,
      render: ({ label, period_from, period_to }) => (
        <TwoLines main={label} more={ltr(`${period_from} → ${period_to}`)} />
      ),
    },
    {
      key: 'profit',
      label: partnerText(lang, 'profit'),
      type: 'money',
      value: ({ profit }) => profit,
      render: ({ id, profit }) => (
        <>
          {formatAmount(profit)}
          {changed[id] !== undefined && (
            <span className="block text-amber-800 text-xs">
              {fillTemplate(partnerText(lang, 'profit_now'), { profit: formatAmount(changed[id]) })}
            </span>
          )}
        </>
      ),
    },
    { key: 'reserve_amount', label: partnerText(lang, 'reserve'), type: 'money' },
    { key: 'distributable', label: partnerText(lang, 'distributed'), type: 'money', strong: true },
    {
      key: 'split',
      label: partnerText(lang, 'shares'),
      text: ({ split }) => split.map(shareText).join(' · '),
      render: ({ split }) =>
        split.map(share => (
          <span key={share.partner_id} className="block">
            {shareText(share)}
          </span>
        )),
    },
    statusColumn(PERIOD_STATUSES, lang),
  ]
  return columns.map(column => ({ ...column, noSort: true }))
}
