import { useState } from 'react'
import type { EcomPriceRequest } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { StatusBadge, statusColumn } from '../../foundation/records/statuses'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatAmount, formatInt } from '../../foundation/text/numbers'
import { callEcomRpc } from '../callEcomRpc'
import { METAL_PURITIES } from '../metalPrices'
import { METALS, purityLabel } from '../pricingNames'
import { PRICE_CHANGE_DIRECTIONS, PRICE_REQUEST_STATUSES, PRICE_SOURCES } from '../statuses'
import { usePriceText } from './texts'

interface PriceRequestsPanelProps {
  requests: EcomPriceRequest[]
  canEdit: boolean
  reload: () => unknown
}

/** Prices that wait for two people, and those that were decided on. */
export function PriceRequestsPanel({ requests, canEdit, reload }: PriceRequestsPanelProps) {
  const { lang } = useLanguage()
  const text = usePriceText()
  const [decided, setDecided] = useState<string>()
  const pending = requests.filter(({ status }) => status === 'pending')
  const past = requests.filter(({ status }) => status !== 'pending').slice(0, 20)
  const open = pending.find(({ id }) => id === decided)
  return (
    <DashCard
      testId="ecgold-requests"
      title={text('waiting')}
      action={pending.length > 0 && <Badge tone="warn" text={formatInt(pending.length)} />}
    >
      {pending.length === 0 && <EmptyNote text={text('none_waiting')} />}
      <ul className="grid gap-4">
        {pending.map(request => (
          <AboutRecord key={request.id}>
            <li data-testid={`ecgold-request-${request.metal}`} className="border-slate-200 border-t pt-3">
              <RequestDetails request={request} />
              {canEdit && (
                <RecordButton
                  testId="ecgold-decide"
                  onClick={() => setDecided(request.id)}
                  look={`${secondaryBtnCls} ${compactBtnCls} mt-3`}
                >
                  {text('decide')}
                </RecordButton>
              )}
            </li>
          </AboutRecord>
        ))}
      </ul>
      {past.length > 0 && (
        <details className="mt-4 text-sm">
          <summary className="cursor-pointer text-slate-700">{text('past_requests')}</summary>
          <DataTable<EcomPriceRequest> noSort cols={pastColumns(lang, text)} rows={past} />
        </details>
      )}
      <Modal open={open !== undefined} title={text('decide')} onClose={() => setDecided(undefined)}>
        {open && (
          <>
            <RequestDetails request={open} />
            <PriceDecision request={open} reload={reload} />
          </>
        )}
      </Modal>
    </DashCard>
  )
}

function PriceDecision({ request, reload }: { request: EcomPriceRequest; reload: () => unknown }) {
  const text = usePriceText()

  async function decide(note: string, decision: 'accounts' | 'ecom' | 'reject') {
    const done =
      decision === 'reject'
        ? await callEcomRpc('ecom_reject_price', { p_id: request.id, p_reason: note }, () => text('rejected'))
        : await callEcomRpc('ecom_approve_price', { p_id: request.id, p_side: decision, p_note: note }, ({ applied }) =>
            text(applied ? 'applied' : 'approved'),
          )
    // Somebody else may have been first.
    await reload()
    return done !== null
  }

  const accounts = { key: 'accounts', label: text('approve_accounts'), reason: 'welcome' } as const
  const ecom = { key: 'ecom', label: text('approve_ecom'), reason: 'welcome' } as const
  const reject = { key: 'reject', label: text('reject'), danger: true } as const
  return (
    <DecisionForm
      id="ecgold"
      className="mt-4"
      decisions={request.accounts_by ? [ecom, reject] : request.ecom_by ? [accounts, reject] : [accounts, ecom, reject]}
      reasonLabel={text('notes')}
      onDecide={decide}
    />
  )
}

const signed = (percent: number | undefined): string =>
  percent === undefined ? '—' : ltr(`${percent > 0 ? '+' : ''}${percent}%`)

function RequestDetails({ request }: { request: EcomPriceRequest }) {
  const { lang } = useLanguage()
  const text = usePriceText()
  const { metal, max_change_pct, source, spot_usd_oz, evidence, jump_ack } = request
  const rows = METAL_PURITIES[metal].map(purity => ({
    purity: purityLabel(lang, metal, purity),
    before: request.prev_prices[purity],
    after: request.prices[purity],
    change: request.change_pct[purity],
  }))
  const columns: ReportColumn<(typeof rows)[number]>[] = [
    { key: 'purity', label: text('purity'), strong: true },
    {
      key: 'before',
      label: text('previous'),
      type: 'money',
      value: ({ before }) => before,
      render: ({ before }) => (before === undefined ? '—' : formatAmount(before)),
    },
    { key: 'after', label: text('next'), type: 'money' },
    {
      key: 'change',
      label: text('moved'),
      type: 'pct',
      value: ({ change }) => change,
      render: ({ change }) => (
        <span className={!change ? 'text-slate-500' : change > 0 ? 'text-rose-700' : 'text-emerald-700'}>
          {signed(change)}
        </span>
      ),
    },
  ]
  const warned = jump_ack && text(source === 'feed' ? 'jump_feed' : 'jump_asked')
  return (
    <div className="grid gap-2 text-slate-700 text-sm">
      <p className="flex flex-wrap items-center gap-2">
        <strong className="font-semibold text-slate-900">
          <RecordName>{METALS[metal][lang]}</RecordName>
        </strong>
        <StatusBadge of={PRICE_CHANGE_DIRECTIONS} status={request.direction} />
        {Boolean(max_change_pct) && <bdi dir="ltr">{max_change_pct}%</bdi>}
        <span>
          {text('source')}: {PRICE_SOURCES[source][lang]}
          {spot_usd_oz && ` · ${ltr(`${formatAmount(spot_usd_oz)} $`)}`}
        </span>
        <bdi dir="ltr" className="text-slate-500">
          {riyadhTimestamp(request.created_at).slice(0, 16)}
        </bdi>
      </p>
      <DataTable noSort cols={columns} rows={rows} />
      {(evidence || warned) && (
        <p className="break-words">
          {text('evidence')}: {[evidence && apart(evidence), warned].filter(Boolean).join(' · ')}
        </p>
      )}
      <Approval name={text('accounts')} at={request.accounts_at} note={request.accounts_note} />
      <Approval name={text('ecom')} at={request.ecom_at} note={request.ecom_note} />
    </div>
  )
}

function Approval({ name, at, note }: { name: string; at: string | null; note: string | null }) {
  const text = usePriceText()
  return (
    <p className="flex flex-wrap items-center gap-2">
      {name}:
      <Badge
        tone={at ? 'good' : 'warn'}
        text={at ? `${text('done')} · ${ltr(riyadhTimestamp(at).slice(0, 16))}` : text('awaits')}
      />
      {note && <bdi className="min-w-0 break-words">{note}</bdi>}
    </p>
  )
}

const pastColumns = (lang: Lang, text: ReturnType<typeof usePriceText>): ReportColumn<EcomPriceRequest>[] => [
  { key: 'created_at', label: text('time'), ltr: true, text: row => riyadhTimestamp(row.created_at).slice(0, 16) },
  { key: 'metal', label: text('metal'), strong: true, text: row => METALS[row.metal][lang] },
  {
    key: 'max_change_pct',
    label: text('moved'),
    text: row => signed(row.max_change_pct ?? undefined).replace('+', ''),
  },
  { ...statusColumn(PRICE_REQUEST_STATUSES, lang, ({ status }) => status), label: text('status') },
  { key: 'evidence', label: text('evidence'), text: row => row.reject_reason ?? row.evidence ?? '' },
]
