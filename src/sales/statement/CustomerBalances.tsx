import { useDeferredValue, useMemo, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { CheckField } from '../../foundation/forms/CheckField'
import { inputCls } from '../../foundation/kit/theme'
import { ChoiceMenu } from '../../foundation/lists/filters/ChoiceMenu'
import { FilterBar } from '../../foundation/lists/filters/FilterBar'
import { usePeriodFilter } from '../../foundation/lists/filters/usePeriodFilter'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { filterCustomerBalances } from '../../foundation/records/customerMatching'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { customerBalanceTotals } from './customerBalanceTotals'
import type { CustomerBalance } from './jsonColumns'
import { balancesText } from './texts'

const SIDES = ['all', 'debit', 'credit', 'zero'] as const
const NO_ROWS: never[] = []

interface CustomerBalancesProps {
  /** Opens the statement of a customer. */
  onOpen?: (id: string) => void
}

/** The accounts of all customers over a period: who owes what, and whom the company owes. */
export function CustomerBalances({ onOpen }: CustomerBalancesProps) {
  const { t, lang } = useLanguage()
  const text = (key: Parameters<typeof balancesText>[1]) => balancesText(lang, key)
  const { range, bar } = usePeriodFilter(NO_ROWS, { id: 'cb', initialPeriod: 'all', sumsPeriod: true })
  const [side, setSide] = useState<(typeof SIDES)[number]>('all')
  const [minAbs, setMinAbs] = useState('')
  const [hideEmpty, setHideEmpty] = useState(true)
  const q = useDeferredValue(bar.q)

  const { figures, failed, retry } = useFigures('customer_balances', {
    p_from: range.from || null,
    p_to: range.to || null,
  })
  const rows = useMemo(
    () => filterCustomerBalances(figures ?? NO_ROWS, { side, q, hideEmpty, minAbs }),
    [figures, side, q, hideEmpty, minAbs],
  )
  const totals = useMemo(() => customerBalanceTotals(rows), [rows])
  const columns = useMemo(() => balanceColumns(lang), [lang])
  const tiles = [
    ['debtors', formatInt(totals.debtors)],
    ['debtorsTotal', SAR(totals.debtorsTotal)],
    ['creditors', formatInt(totals.creditors)],
    ['creditorsTotal', SAR(totals.creditorsTotal)],
    ['net', SAR(totals.closing)],
  ] as const

  return (
    <section data-testid="customer-balances">
      <ListPage
        id="cb"
        title={text('title')}
        subtitle={text('sub')}
        figures={
          <FigureRow
            items={tiles.map(([key, value]) => ({
              testId: `cb-${key}`,
              label: text(key),
              value: figures ? value : '—',
            }))}
          />
        }
        onRetry={failed && !figures ? retry : undefined}
      >
        <ReportTable
          id="cb-table"
          title={text('title')}
          exportName="customer-balances"
          index
          orientation="landscape"
          rowTestId="cb-row"
          rowProps={row => ({ 'data-side': row.side })}
          columns={columns}
          initialSort={{ key: 'closing', dir: 'desc' }}
          rows={rows}
          period={range}
          filters={[
            [text('side'), side === 'all' ? '' : text(side)],
            [text('search'), bar.q],
            [text('min'), minAbs],
          ]}
          kpis={tiles.map(([key, value]) => ({ label: text(key), value }))}
          extraNotes={[text('note')]}
          empty={figures ? text('empty') : t('ss_loading')}
          rowClass={({ id }) => (id ? undefined : 'cursor-default!')}
          onRowClick={onOpen && (({ id }) => id && onOpen(id))}
          toolbar={
            <>
              <FilterBar {...bar} hideParty placeholder={text('search')} />
              <ChoiceMenu
                label={text('side')}
                options={SIDES.map(key => ({ key, label: text(key) }))}
                selected={side}
                onSelect={setSide}
                testId="cb-side"
              />
              <AmountInput
                data-testid="cb-min"
                aria-label={text('min')}
                placeholder={text('min')}
                value={minAbs}
                onText={setMinAbs}
                className={`${inputCls} w-40!`}
              />
              <CheckField
                testId="cb-hide-empty"
                label={text('hideEmpty')}
                checked={hideEmpty}
                onChange={setHideEmpty}
                // On two lines it leaves room for the longest choices beside it.
                className="md:max-w-52 md:py-0! md:leading-4.5!"
              />
            </>
          }
        />
      </ListPage>
    </section>
  )
}

const balanceColumns = (lang: Lang): ReportColumn<CustomerBalance>[] => {
  const text = (key: Parameters<typeof balancesText>[1]) => balancesText(lang, key)
  return [
    { key: 'name', label: text('name'), strong: true },
    { key: 'company_name', label: text('company'), card: 'none' },
    { key: 'code', label: text('code'), ltr: true, card: 'none' },
    { key: 'phone', label: text('phone'), ltr: true, card: 'none' },
    { key: 'opening', label: text('open'), type: 'money', total: 'sum' },
    { key: 'debit', label: text('d'), type: 'money', total: 'sum' },
    { key: 'credit', label: text('c'), type: 'money', total: 'sum' },
    { key: 'closing', label: text('close'), type: 'money', total: 'sum', strong: true },
    {
      key: 'side',
      label: text('side'),
      card: 'plain',
      text: ({ side, overLimit }) => text(`side_${side}`) + (overLimit ? ` · ${text('over')}` : ''),
    },
    { key: 'lastDate', label: text('last'), type: 'date', ltr: true, card: 'none' },
    { key: 'creditLimit', label: text('limit'), type: 'money', card: 'none' },
  ]
}
