import { RotateCw, Wifi, WifiOff } from 'lucide-react'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { type OutboxEntry, readOutbox } from '../offlineOutbox/outbox'
import type { TillSnapshot } from '../offlineOutbox/tillSnapshot'
import type { OutboxState } from '../offlineOutbox/useOutbox'
import { WhoSells } from '../pieces/WhoSells'
import { tillText } from './texts'
import { hoursSince } from './tillItems'

interface TillBarProps {
  tenant: string
  snapshot: TillSnapshot
  outbox: OutboxState
}

/** Who sells where, and how the device stands with the server. */
export function TillBar({ tenant, snapshot, outbox }: TillBarProps) {
  const { lang } = useLanguage()
  const { settings, user, register, shift, savedAt } = snapshot
  const { online, uploading, summary } = outbox
  const age = hoursSince(savedAt)
  const sales = readOutbox(tenant)
  const Icon = online ? Wifi : WifiOff
  return (
    <header className="border-slate-200 border-b bg-white px-3 py-1.5 text-slate-700 text-sm">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-1">
        <div className="min-w-0 grow">
          <h1 className="truncate font-semibold text-base text-slate-900">
            <bdi>{settings.company_name}</bdi>
          </h1>
          <WhoSells cashier={user} register={register?.code} shift={shift?.number} />
        </div>
        <span
          data-testid="till-status"
          role="status"
          className={`inline-flex items-center gap-1.5 rounded-full px-3 py-1 font-semibold ${online ? 'bg-emerald-100 text-emerald-900' : 'bg-slate-800 text-white'}`}
        >
          <Icon aria-hidden className="size-4" />
          {tillText(lang, online ? 'online' : 'offline')}
        </span>
        <span
          data-testid="till-pending"
          className={summary.attention > 0 ? 'font-semibold text-rose-700' : summary.count > 0 ? 'font-semibold' : ''}
        >
          {tillText(lang, 'waiting')}: {formatInt(summary.count)}
          {summary.attention > 0 && ` (${summary.attention} ${tillText(lang, 'need_review')})`}
        </span>
        {online && summary.count > 0 && (
          <button
            type="button"
            data-testid="till-sync"
            disabled={uploading}
            onClick={outbox.uploadNow}
            className={`${secondaryBtnCls} min-h-12`}
          >
            <RotateCw aria-hidden className={`size-4 ${uploading ? 'animate-spin' : ''}`} />
            {tillText(lang, 'upload')}
          </button>
        )}
        <span>
          {tillText(lang, 'updated')}:{' '}
          {age === 0 ? tillText(lang, 'now') : fillCounts(tillText(lang, 'hours_ago'), { hours: formatInt(age) })}
        </span>
        <a href="/" className={`${secondaryBtnCls} min-h-12`}>
          {tillText(lang, 'system')}
        </a>
      </div>
      {sales.length > 0 && <StoredSales sales={sales} />}
    </header>
  )
}

function StoredSales({ sales }: { sales: readonly OutboxEntry[] }) {
  const { lang } = useLanguage()
  return (
    <details>
      <summary className="w-max cursor-pointer py-1.5 font-medium text-brand-dark">{tillText(lang, 'stored')}</summary>
      <ul className="max-h-48 divide-y divide-slate-100 overflow-y-auto">
        {sales.map(sale => (
          <li key={sale.key} data-testid="till-outbox-row" className="flex flex-wrap gap-x-4 py-1.5">
            <bdi dir="ltr" className="font-semibold">
              {sale.provisional_no}
            </bdi>
            <span>{SAR(sale.total)}</span>
            <bdi dir="ltr" className={sale.status === 'attention' ? 'text-rose-700' : 'text-slate-600'}>
              {stateOf(sale)}
            </bdi>
          </li>
        ))}
      </ul>
    </details>
  )
}

const stateOf = ({ status, last_error, tries }: OutboxEntry): string =>
  status === 'attention' ? `⚠ ${last_error}` : tries > 0 ? `retry ${tries}` : 'pending'
