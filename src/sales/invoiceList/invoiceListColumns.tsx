import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import type { ReportColumn } from '../../foundation/reports/columns'
import type { Lang, Translate } from '../../foundation/text/language'
import { salesText } from '../texts'
import { type InvoiceListRow, paymentParts } from './invoiceListRows'

const STATUS_TONES: Record<string, BadgeTone> = { active: 'good', canceled: 'risk', returned: 'warn' }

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
      key: 'statusText',
      label: t('status'),
      text: ({ statusText, noteCount }) =>
        noteCount > 0 ? `${statusText} · ${t('notes_count')}: ${noteCount}` : statusText,
      render: row => (
        <span className="inline-grid justify-items-start gap-1">
          <Badge tone={STATUS_TONES[row.status] ?? 'good'} text={row.statusText} />
          {row.noteCount > 0 && <Badge tone="none" text={`${t('notes_count')}: ${row.noteCount}`} />}
        </span>
      ),
    },
  ]
}
