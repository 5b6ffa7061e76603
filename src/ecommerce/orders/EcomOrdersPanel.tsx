import { useMemo, useState } from 'react'
import type { EcomOrder } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { Badge } from '../../foundation/kit/Badge'
import { inputCls } from '../../foundation/kit/theme'
import { PagedList } from '../../foundation/lists/pages/PagedList'
import { useRereadLists } from '../../foundation/lists/pages/useRereadLists'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { StatusBadge } from '../../foundation/records/statuses'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { StoreSelect } from '../StoreSelect'
import { FULFILMENT_NEXT_STEPS, ORDER_STATUS_TONES } from '../statuses'
import { storeTable } from '../storeTables'
import { OrderDialog } from './OrderDialog'
import { declaredTotal, orderPages, type StoreOrder } from './storeOrders'
import { ORDER_TEXTS, useOrderText } from './texts'

const STATUS_FILTERS = { '': { ar: 'كل الحالات', en: 'All statuses' }, ...ORDER_STATUS_TONES }

/** What the online stores sold, the newest first; an order opens where it is decided on and goes its way. */
export function EcomOrdersPanel() {
  const { lang } = useLanguage()
  const text = useOrderText()
  const { rows: stores } = useKeptTable(storeTable)
  const [store, setStore] = useState('')
  const [status, setStatus] = useState<EcomOrder['status'] | ''>('')
  const pages = useMemo(() => orderPages(store, status), [store, status])
  const { version, take } = useRereadLists()
  const [opened, setOpened] = useState<StoreOrder>()
  const [carrier, setCarrier] = useState('')

  const nameOf = (id: string) => stores.find(one => one.id === id)?.name ?? '—'
  return (
    <>
      <PagedList
        id="eco"
        title={text('orders')}
        pages={pages}
        version={version}
        columns={orderColumns(lang, nameOf)}
        onOpen={setOpened}
        searchHint={text('search')}
        filters={
          <>
            <StoreSelect
              data-testid="eco-store"
              none={text('all_stores')}
              stores={stores}
              value={store}
              onChoose={setStore}
            />
            <ChoiceSelect
              data-testid="eco-status"
              aria-label={STATUS_FILTERS[''][lang]}
              choices={STATUS_FILTERS}
              value={status}
              onChoose={setStatus}
              className={`${inputCls} w-auto!`}
            />
          </>
        }
        isFiltered={Boolean(store || status)}
        empty={text('none')}
        foot={text('note')}
      />
      {opened && (
        <OrderDialog
          key={opened.id}
          order={opened}
          storeName={nameOf(opened.store_id)}
          carrier={carrier}
          setCarrier={setCarrier}
          take={take}
          onClose={() => setOpened(undefined)}
        />
      )}
    </>
  )
}

const orderColumns = (lang: Lang, nameOf: (store: string) => string): ReportColumn<StoreOrder>[] => [
  { key: 'external_id', label: ORDER_TEXTS(lang, 'order'), strong: true, ltr: true },
  { key: 'store_id', label: ORDER_TEXTS(lang, 'store'), text: ({ store_id }) => nameOf(store_id), noSort: true },
  { key: 'customer_name', label: ORDER_TEXTS(lang, 'customer'), text: ({ customer_name }) => customer_name || '—' },
  {
    key: 'declared_total',
    label: ORDER_TEXTS(lang, 'declared'),
    type: 'money',
    card: 'figure',
    value: ({ declared_total }) => declared_total,
    currency: ({ currency }) => currency,
    render: order => declaredTotal(order),
  },
  {
    key: 'status',
    label: ORDER_TEXTS(lang, 'status'),
    noSort: true,
    text: ({ status }) => ORDER_STATUS_TONES[status][lang],
    render: ({ status, money }) => (
      <span className="inline-flex flex-wrap gap-1">
        <StatusBadge of={ORDER_STATUS_TONES} status={status} />
        {money && (
          <Badge
            tone={money.pay_status === 'paid' ? 'good' : 'none'}
            text={FULFILMENT_NEXT_STEPS[money.fulfil_status][lang]}
          />
        )}
      </span>
    ),
  },
  {
    key: 'created_at',
    label: ORDER_TEXTS(lang, 'received'),
    ltr: true,
    card: 'plain',
    text: ({ created_at }) => riyadhTimestamp(created_at).slice(0, 16),
  },
]
