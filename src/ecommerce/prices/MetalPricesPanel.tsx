import { useState } from 'react'
import type { EcomFormerMetalPrice } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Segments } from '../../foundation/kit/Segments'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatAmount } from '../../foundation/text/numbers'
import { newestFirst, textOrder } from '../../foundation/text/order'
import { priceFreshness } from '../metalPrices'
import { METALS, purityLabel } from '../pricingNames'
import { PRICE_SOURCES } from '../statuses'
import { metalPriceTable, useCanEditStores, useHasJewelry } from '../storeTables'
import {
  type Metal,
  pricesOf,
  reloadMetalPrices,
  useIsAccounting,
  useMetalSettings,
  usePriceHistory,
  usePriceRequests,
} from './metalBook'
import { PriceRequestsPanel } from './PriceRequestsPanel'
import { PriceSettingsForm } from './PriceSettingsForm'
import { ProposalForm } from './ProposalForm'
import { PurityPrices } from './PurityPrices'
import { usePriceText } from './texts'

const TONES = { fresh: 'good', stale: 'warn', old: 'risk', unpriced: 'risk' } as const

/** What a gram of gold and silver costs in the company's stores, and who has to agree before it costs anything else. */
export function MetalPricesPanel() {
  const { lang } = useLanguage()
  const text = usePriceText()
  const canEdit = useCanEditStores()
  const isAccounting = useIsAccounting()
  const hasJewelry = useHasJewelry()
  const settings = useMetalSettings()
  const { rows: prices } = useKeptTable(metalPriceTable)
  const requests = usePriceRequests()
  const history = usePriceHistory()
  const [metal, setMetal] = useState<Metal>('gold')
  const [dialog, setDialog] = useState<'change' | 'settings'>()

  // All purities of a metal are priced at once.
  const latest = prices.find(price => price.metal === metal)
  const freshness = priceFreshness(latest?.price_date) ?? 'unpriced'
  // Those of one moment, the purest first.
  const past = history.rows.toSorted(
    (one, other) =>
      newestFirst(one.created_at, other.created_at) ||
      textOrder.compare(one.metal, other.metal) ||
      other.purity - one.purity,
  )
  const close = () => setDialog(undefined)

  function reload() {
    requests.retry()
    history.retry()
    return reloadMetalPrices()
  }

  return (
    <>
      <PageHeading
        title={text('title')}
        actions={
          <>
            {isAccounting && (
              <button
                type="button"
                data-testid="ecgold-settings"
                onClick={() => setDialog('settings')}
                className={secondaryBtnCls}
              >
                {text('settings')}
              </button>
            )}
            {canEdit && (
              <button
                type="button"
                data-testid="ecgold-change"
                onClick={() => setDialog('change')}
                className={primaryBtnCls}
              >
                {text('change')}
              </button>
            )}
          </>
        }
      />
      <div className="grid gap-4">
        <DashCard title={text('in_force')} action={<Badge tone={TONES[freshness]} text={text(freshness)} />}>
          <div className="grid gap-3">
            <div className="flex">
              <Segments
                testId="ecgold-metal"
                options={(['gold', 'silver'] as const).map(key => ({ key, label: METALS[key][lang] }))}
                selected={metal}
                onSelect={setMetal}
              />
            </div>
            <PurityPrices id="ecgold-current" metal={metal} prices={pricesOf(prices, metal)} />
            {latest && (
              <p className="text-slate-500 text-xs">
                {ltr(latest.price_date)} · {PRICE_SOURCES[latest.source][lang]}
              </p>
            )}
            <details className="text-slate-600 text-sm leading-6">
              <summary className="cursor-pointer">{text('derived')}</summary>
              <p className="mt-1 max-w-prose">{text('derived_how')}</p>
            </details>
            {hasJewelry && <p className="text-slate-500 text-xs leading-5">{text('for_jewelry')}</p>}
          </div>
        </DashCard>
        <PriceRequestsPanel requests={requests.rows} canEdit={canEdit || isAccounting} reload={reload} />
        <DashCard title={text('history')}>
          <DataTable<EcomFormerMetalPrice> noSort cols={historyColumns(lang, text)} rows={past} empty={text('none')} />
        </DashCard>
      </div>
      <Modal open={dialog === 'change'} title={text('change')} onClose={close}>
        <ProposalForm startsWith={metal} prices={prices} settings={settings} reload={reload} />
      </Modal>
      <Modal open={dialog === 'settings'} title={text('settings')} onClose={close}>
        <PriceSettingsForm settings={settings} />
      </Modal>
    </>
  )
}

const historyColumns = (
  lang: 'ar' | 'en',
  text: ReturnType<typeof usePriceText>,
): ReportColumn<EcomFormerMetalPrice>[] => [
  { key: 'created_at', label: text('time'), ltr: true, text: row => riyadhTimestamp(row.created_at).slice(0, 16) },
  { key: 'metal', label: text('metal'), strong: true, text: row => purityLabel(lang, row.metal, row.purity) },
  { key: 'price_per_gram', label: text('gram'), type: 'money' },
  {
    key: 'source',
    label: text('status'),
    text: row =>
      [PRICE_SOURCES[row.source][lang], row.spot_usd_oz && ltr(`${formatAmount(row.spot_usd_oz)} $`)]
        .filter(Boolean)
        .join(' · '),
  },
]
