import { useMemo, useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import { pagesOf } from '../../../foundation/backend/serverPages'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { Segments } from '../../../foundation/kit/Segments'
import { TwoLines } from '../../../foundation/kit/TwoLines'
import type { CrudRowAction } from '../../../foundation/lists/crud/CrudRowActions'
import { PagedList } from '../../../foundation/lists/pages/PagedList'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { statusColumn } from '../../../foundation/records/statuses'
import { todayISO } from '../../../foundation/text/dates'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { withSeller } from '../../settings/seller'
import type { ListedInvoice } from '../jsonColumns'
import { bookText } from '../texts'
import { booksChanged, useBooksVersion } from '../useBooks'
import { CreditNoteForm, InvoicePaymentForm, NewInvoiceForm } from './InvoiceForms'
import { InvoiceQueue } from './InvoiceQueue'
import { canBeVoid, creditableAmount, INVOICE_STATUSES, invoiceDisplayStatus } from './invoiceStatus'
import { printPlatformInvoice } from './printPlatformInvoice'
import { invoiceText } from './texts'

const FILTERS = ['all', 'unpaid', 'paid', 'credit_note', 'void'] as const
type Filter = (typeof FILTERS)[number]

/** The operator's tax invoices and credit notes, and the payments that still lack one. */
export function PlatformInvoicesTab() {
  const { lang } = useLanguage()
  const [filter, setFilter] = useState<Filter>('all')
  const [adding, setAdding] = useState(false)
  const [step, setStep] = useState<{ kind: 'pay' | 'credit'; invoice: ListedInvoice }>()
  const version = useBooksVersion()
  const pages = useMemo(
    () => pagesOf('platform_invoices_page', ({ p_q }: { p_q: string | null }) => ({ p_filter: filter, p_q })),
    [filter],
  )
  const columns = useMemo(() => columnsIn(lang), [lang])

  async function print(invoice: ListedInvoice) {
    if (!(await printPlatformInvoice(invoice, lang))) showToast(invoiceText(lang, 'pop_up'), 'error')
  }

  async function voidInvoice({ id }: ListedInvoice) {
    const { error } = await supabase.rpc('platform_void_invoice', { p_invoice: id })
    if (error) tellFailure(error)
    else showToast(invoiceText(lang, 'voided'), 'success')
    booksChanged(error)
  }

  const isUnpaid = (invoice: ListedInvoice) => invoiceDisplayStatus(invoice) === 'unpaid'
  const action = (key: 'print' | 'pay' | 'credit' | 'void'): CrudRowAction<ListedInvoice> => ({
    key,
    label: invoiceText(lang, key),
    onClick: () => {},
    testId: ({ number }) => `inv-${key}-${number}`,
  })
  const actions: CrudRowAction<ListedInvoice>[] = [
    { ...action('pay'), show: isUnpaid, onClick: invoice => setStep({ kind: 'pay', invoice }) },
    {
      ...action('credit'),
      show: invoice => creditableAmount(invoice) > 0,
      onClick: invoice => setStep({ kind: 'credit', invoice }),
    },
    { ...action('void'), show: invoice => canBeVoid(invoice, todayISO()), asks: true, onClick: voidInvoice },
    { ...action('print'), onClick: print },
  ]
  return (
    <div data-testid="acc-invoices" className="grid grid-cols-1 gap-3">
      <InvoiceQueue />
      <div data-testid="inv-table">
        <PagedList
          id="inv"
          title={bookText(lang, 'tab_invoices')}
          pages={pages}
          version={version}
          columns={columns}
          actions={actions}
          rowProps={({ number }) => ({ 'data-testid': `inv-${number}` })}
          searchHint={invoiceText(lang, 'search')}
          filters={
            <Segments
              label={invoiceText(lang, 'filter')}
              testId="inv-filter"
              options={FILTERS.map(key => ({ key, label: invoiceText(lang, `filter_${key}`) }))}
              selected={filter}
              onSelect={setFilter}
            />
          }
          isFiltered={filter !== 'all'}
          empty={invoiceText(lang, 'none')}
          onNew={() => withSeller(() => setAdding(true))}
          newLabel={invoiceText(lang, 'new')}
        />
      </div>
      {adding && <NewInvoiceForm onClose={() => setAdding(false)} />}
      {step?.kind === 'pay' && <InvoicePaymentForm invoice={step.invoice} onClose={() => setStep(undefined)} />}
      {step?.kind === 'credit' && <CreditNoteForm invoice={step.invoice} onClose={() => setStep(undefined)} />}
    </div>
  )
}

function columnsIn(lang: Lang): ReportColumn<ListedInvoice>[] {
  const money = (key: 'net' | 'vat' | 'total'): ReportColumn<ListedInvoice> => ({
    key,
    label: invoiceText(lang, key),
    type: 'money',
    ...(key === 'total' ? { strong: true } : { card: 'none' }),
    value: row => (row.kind === 'credit_note' ? -row[key] : row[key]),
  })
  const columns: ReportColumn<ListedInvoice>[] = [
    { key: 'number', label: invoiceText(lang, 'number'), strong: true, ltr: true, card: 'plain' },
    { key: 'issue_date', label: invoiceText(lang, 'date'), type: 'date', card: 'plain' },
    {
      key: 'customer_name',
      label: invoiceText(lang, 'customer'),
      strong: true,
      card: 'name',
      text: ({ customer_name }) => customer_name || '—',
      render: ({ customer_name: name, customer_email: email }) => (
        <TwoLines main={name || '—'} more={email && email !== name ? email : ''} />
      ),
    },
    money('net'),
    money('vat'),
    money('total'),
    { ...statusColumn(INVOICE_STATUSES, lang, invoiceDisplayStatus), card: 'plain' },
  ]
  return columns.map(column => ({ ...column, noSort: true }))
}
