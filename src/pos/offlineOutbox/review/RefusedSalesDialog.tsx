import { useState } from 'react'
import { Modal } from '../../../foundation/kit/dialogs/Modal'
import { EmptyNote } from '../../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { cardCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { useLanguage } from '../../../foundation/text/language'
import { shownPerson } from '../../../foundation/text/names'
import { formatInt, SAR } from '../../../foundation/text/numbers'
import { shownName } from '../../../foundation/text/storedNames'
import type { SaleItem } from '../cart'
import { refusalMessage } from '../messages'
import type { OutboxEntry } from '../outbox'
import { receiptMinute } from '../receipt'
import type { PosCheckoutResult } from '../syncOutbox'
import { RefusedSaleForm } from './RefusedSaleForm'
import { refusedSales } from './refusedSales'
import { reviewText } from './texts'

interface RefusedSalesDialogProps {
  tenant: string
  items: readonly SaleItem[]
  /** Administrators and whoever approves for finance. */
  isManager: boolean
  /** After each decision, with what was booked. */
  onDecided: (booked: PosCheckoutResult | null) => void
  onClose: () => void
}

/** The sales of this device that the server refused. Until each is decided on, its shift can't be closed here. */
export function RefusedSalesDialog({ tenant, items, isManager, onDecided, onClose }: RefusedSalesDialogProps) {
  const { lang } = useLanguage()
  const [chosenKey, setChosenKey] = useState('')
  const sales = refusedSales(tenant)
  const chosen = sales.find(({ key }) => key === chosenKey)

  return (
    <Modal open title={reviewText(lang, 'title')} onClose={onClose}>
      {chosen ? (
        <div data-testid="pos-review">
          <RefusedSale sale={chosen} />
          <RefusedSaleForm
            tenant={tenant}
            sale={chosen}
            items={items}
            onCancel={() => setChosenKey('')}
            onDecided={booked => {
              setChosenKey('')
              onDecided(booked)
            }}
          />
        </div>
      ) : (
        <div data-testid="pos-review" className="grid gap-3">
          {sales.length === 0 && <EmptyNote text={reviewText(lang, 'none')} />}
          {sales.length > 0 && !isManager && <Notice tone="info">{reviewText(lang, 'for_managers')}</Notice>}
          {sales.map(sale => (
            <section key={sale.key} className={`${cardCls} p-4`}>
              <RefusedSale sale={sale} />
              {isManager && (
                <button
                  type="button"
                  data-testid={`pos-review-open-${sale.provisional_no}`}
                  onClick={() => setChosenKey(sale.key)}
                  className={`${secondaryBtnCls} mt-3`}
                >
                  {reviewText(lang, 'review')}
                </button>
              )}
            </section>
          ))}
        </div>
      )}
    </Modal>
  )
}

function RefusedSale({ sale }: { sale: OutboxEntry }) {
  const { lang } = useLanguage()
  const { invoice, receipt } = sale.payload
  return (
    <>
      <div className="flex flex-wrap items-baseline justify-between gap-x-4 gap-y-1">
        <strong className="font-semibold">
          <bdi dir="ltr">{sale.provisional_no}</bdi>
        </strong>
        <strong className="font-semibold">{SAR(sale.total)}</strong>
      </div>
      <p className="text-slate-500 text-sm">
        <bdi dir="ltr">{receiptMinute(sale.queued_at)}</bdi>
        {' · '}
        <bdi>{shownPerson(receipt.cashier, lang)}</bdi>
        {' · '}
        <bdi>{shownName(invoice.customer_name)}</bdi>
      </p>
      <p className="mt-1 font-medium text-rose-800 text-sm">{refusalMessage(sale.last_error, lang)}</p>
      <ul className="mt-2 text-slate-700 text-sm leading-6">
        {invoice.items.map(line => (
          <li key={line.id}>
            {formatInt(line.qty)} × <bdi>{line.description}</bdi>
          </li>
        ))}
      </ul>
    </>
  )
}
