/*
 * Shows the currency box of a document and the summary cards of invoice lists on made-up data.
 * What is entered in the box is kept in local state, while the cards get 300, nine or no rows.
 */
import { useState } from 'react'
import { ListSummaryCards } from '../foundation/lists/ListSummaryCards'
import { emptyFxState } from '../foundation/tax/currency'
import { FxBox } from '../foundation/tax/FxBox'
import { Sample } from './Sample'
import { sampleInvoices } from './samples'

const RATES = [{ currency_code: 'USD', functional_currency_code: 'SAR', rate: 3.75, rate_date: '2026-10-01' }]
const METHODS = ['cash', 'credit', 'bank', 'card']

/**
 * Spreading the invoice first lets the new status replace the sample's own. Index 0 and each ninth
 * after it are canceled: one of 9 rows, 34 of 300. Totals include 15% VAT, so 115.5 holds 115.5 ×
 * 15 / 115, about 15.07.
 */
const documents = (count: number) =>
  sampleInvoices(count).map((invoice, at) => ({
    ...invoice,
    status: at % 9 ? 'active' : 'canceled',
    customer_name: invoice.customer,
    vat_total: (invoice.total * 15) / 115,
    payment_method: METHODS[at % METHODS.length],
  }))

export function MoneyPart() {
  const [fx, setFx] = useState({ ...emptyFxState(), currency: 'USD' })
  return (
    <>
      <Sample ar="عملة المستند" en="The currency of a document">
        <FxBox fx={fx} setFx={setFx} enabled rates={RATES} docDate="2026-10-15" total={1150} vat={150} />
      </Sample>
      <Sample ar="ملخص قائمة فواتير" en="The summary of an invoice list">
        <ListSummaryCards rows={documents(300)} kind="sales" />
      </Sample>
      <Sample ar="ملخص شهر واحد" en="The summary of one month">
        <ListSummaryCards rows={documents(9)} kind="sales" />
      </Sample>
      <Sample ar="ملخص قائمة فارغة" en="The summary of an empty list">
        <ListSummaryCards rows={[]} kind="purchases" />
      </Sample>
    </>
  )
}
