import { Badge } from '../../foundation/kit/Badge'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { StatusBadge } from '../../foundation/records/statuses'
import { asInvoiceStatus, INVOICE_STATUSES } from '../../foundation/tax/invoiceStatuses'
import type { Lang, Translate } from '../../foundation/text/language'
import { salesText } from '../texts'
import { type InvoiceListRow, paymentParts } from './invoiceListRows'

export function invoiceListColumns(t: Translate, lang: Lang): ReportColumn<InvoiceListRow>[] {
  return [
    { key: 'number', label: t('invoice_number'), strong: true, ltr: true, card: 'plain' },
    { key: 'customer_name', label: t('customer'), card: 'name' },
    { key: 'date', label: t('date'), type: 'date', ltr: true, card: 'plain' },
    {
      key: 'pay',
      label: t('payment'),
      card: 'none',
      text: row => row.pay,
      render: row => {
        const [method, detail] = paymentParts(row, t)
        // The two can stand on two lines, but a date isn't torn apart.
        return method ? (
          <>
            {method}{' '}
            {detail && (
              <bdi dir="ltr" className="whitespace-nowrap">
                {detail}
              </bdi>
            )}
          </>
        ) : (
          '—'
        )
      },
    },
    { key: 'net', label: salesText(lang, 'net_of_vat'), type: 'money', total: 'sum', card: 'none' },
    { key: 'vat', label: salesText(lang, 'vat'), type: 'money', total: 'sum', card: 'none' },
    { key: 'total', label: t('total'), type: 'money', total: 'sum', strong: true },
    { key: 'after', label: t('net_after_notes'), type: 'money', total: 'sum', card: 'none' },
    {
      key: 'status',
      label: t('status'),
      text: ({ status, noteCount }) =>
        [INVOICE_STATUSES[asInvoiceStatus(status)][lang], noteCount > 0 && `${t('notes_count')}: ${noteCount}`]
          .filter(Boolean)
          .join(' · '),
      render: row => (
        <span className="inline-grid justify-items-start gap-1">
          <StatusBadge of={INVOICE_STATUSES} status={asInvoiceStatus(row.status)} />
          {row.noteCount > 0 && <Badge tone="none" text={`${t('notes_count')}: ${row.noteCount}`} />}
        </span>
      ),
    },
  ]
}
