import { useState } from 'react'
import type { MarketingCampaign, MarketingSpendRequest } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { QuickAdd } from '../../foundation/forms/QuickAdd'
import { StepButton } from '../../foundation/forms/StepButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { PartyNameInput } from '../../foundation/records/PartyNameInput'
import { usePeople } from '../../foundation/records/people'
import { StatusBadge } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { num, SAR } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { requestRecords } from '../campaigns/campaignRecords'
import { marketingText } from '../texts'
import { SPEND_REQUEST_STATUSES } from './requestStatuses'
import { submitSettlement } from './spendRequests'

interface SpendRequestsProps {
  campaign: Pick<MarketingCampaign, 'id' | 'status'>
  requests: MarketingSpendRequest[]
  today: string
  /** Who asks. */
  user: string
  onSaved: () => Promise<unknown>
}

/** The money that a campaign asks accounting for, and the receipts of what it got in cash. */
export function SpendRequestsSection({ campaign, requests, today, user, onSaved }: SpendRequestsProps) {
  const { lang } = useLanguage()
  const [settling, setSettling] = useState<MarketingSpendRequest>()
  return (
    <div data-testid="mkr-section" className="border-slate-200 border-t pt-2">
      <ul className="divide-y divide-slate-100">
        {requests.map(request => (
          <RequestLine key={request.id} request={request} onSettle={() => setSettling(request)} onSaved={onSaved} />
        ))}
      </ul>
      {campaign.status !== 'archived' && <NewRequest campaign={campaign} today={today} user={user} onSaved={onSaved} />}
      {settling && (
        <Modal open title={marketingText(lang, 'settle')} onClose={() => setSettling(undefined)}>
          <SettlementForm request={settling} onSaved={onSaved} />
        </Modal>
      )}
    </div>
  )
}

interface RequestLineProps extends Pick<SpendRequestsProps, 'onSaved'> {
  request: MarketingSpendRequest
  onSettle: () => void
}

function RequestLine({ request, onSettle, onSaved }: RequestLineProps) {
  const { t, lang } = useLanguage()
  const { id, spend_date, description, funding, custodian_name, amount, status } = request
  async function resubmit() {
    if (await requestRecords.updateRow(id, { status: 'pending' })) {
      showToast(marketingText(lang, 'resubmitted'), 'success')
    }
    await onSaved()
  }
  const isCustody = funding === 'custody'
  return (
    <li data-testid="mkr-row" className="grid gap-1 py-2 text-sm">
      <span className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <span className="min-w-0 grow">
          <bdi dir="ltr">{spend_date}</bdi> {description && <bdi>{description}</bdi>} · {marketingText(lang, funding)}
          {isCustody && custodian_name && (
            <>
              {' ('}
              <bdi>{custodian_name}</bdi>)
            </>
          )}
        </span>
        <bdi className="font-medium text-slate-900">{SAR(amount)}</bdi>
        <span data-testid={`mkr-status-${status}`}>
          <StatusBadge of={SPEND_REQUEST_STATUSES} status={status} />
        </span>
      </span>
      {status === 'returned' && (
        <span className="flex flex-wrap items-center gap-2">
          <span data-testid="mkr-note" className="min-w-0 grow text-rose-700">
            {request.review_note ? (
              <>
                {marketingText(lang, 'review_note')}: <bdi>{request.review_note}</bdi>
              </>
            ) : (
              marketingText(lang, 'expense_deleted')
            )}
          </span>
          <StepButton testId="mkr-resubmit" onStep={resubmit}>
            {marketingText(lang, 'resubmit')}
          </StepButton>
          <StepButton testId="mkr-delete" onStep={() => requestRecords.deleteRow(id).then(onSaved)}>
            {t('delete')}
          </StepButton>
        </span>
      )}
      {status === 'approved' && isCustody && (
        <span className="flex flex-wrap items-center gap-x-4 gap-y-1 text-slate-600">
          <CustodyFigures request={request} />
          {num(request.left_amount) > 0 && (
            <button
              type="button"
              data-testid="mkr-settle-open"
              onClick={onSettle}
              className={`${secondaryBtnCls} ${compactBtnCls} ms-auto`}
            >
              {marketingText(lang, 'settle')}
            </button>
          )}
        </span>
      )}
    </li>
  )
}

/** What became of a custody. Receipts that wait for accounting, and cash that came back, are no longer left. */
export function CustodyFigures({ request }: { request: MarketingSpendRequest }) {
  const { lang } = useLanguage()
  const figures = [
    ['settled', request.settled_amount],
    ['awaiting', request.awaiting_amount],
    ['remaining', request.left_amount],
  ] as const
  return figures.map(
    ([key, amount]) =>
      (key !== 'awaiting' || num(amount) > 0) && (
        <span key={key} data-testid={`mkr-${key}`}>
          {marketingText(lang, key)}: <bdi>{SAR(amount)}</bdi>
        </span>
      ),
  )
}

function SettlementForm({ request, onSaved }: Pick<RequestLineProps, 'request' | 'onSaved'>) {
  const { lang } = useLanguage()
  const [id] = useState(uid)
  const [amount, setAmount] = useState('')
  const [description, setDescription] = useState('')
  const [receipt, setReceipt] = useState('')

  async function send() {
    const settlement = { id, amount: num(amount), description: description.trim() || null, receipt: receipt.trim() }
    const sent = await submitSettlement(request.id, settlement)
    if (sent) showToast(marketingText(lang, 'settlement_sent'), 'success')
    await onSaved()
    return sent
  }
  return (
    <Form
      id="mkr-settle"
      recordName={null}
      onSave={send}
      check={() => {
        if (!(num(amount) > 0)) return marketingText(lang, 'mkt_settle:bad_amount')
        return num(amount) > num(request.left_amount) ? marketingText(lang, 'mkt_settle:exceeds_custody') : null
      }}
      saveLabel={marketingText(lang, 'to_accounting')}
      saveTestId="mkr-settle-send"
    >
      <FieldLabel
        label={marketingText(lang, 'amount')}
        hint={`${marketingText(lang, 'remaining')}: ${SAR(request.left_amount)}`}
      >
        <AmountInput required data-testid="mkr-settle-amount" value={amount} onText={setAmount} />
      </FieldLabel>
      <FieldLabel label={marketingText(lang, 'receipt')}>
        <input
          required
          dir="auto"
          data-testid="mkr-receipt"
          value={receipt}
          onChange={({ target }) => setReceipt(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={marketingText(lang, 'description')}>
        <input value={description} onChange={({ target }) => setDescription(target.value)} className={inputCls} />
      </FieldLabel>
    </Form>
  )
}

const NEW_REQUEST = {
  amount: '',
  description: '',
  funding: 'direct' as MarketingSpendRequest['funding'],
  custodian: { id: '', name: '' },
}

function NewRequest({ campaign, today, user, onSaved }: Omit<SpendRequestsProps, 'requests'>) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState(NEW_REQUEST)
  const change = (changes: Partial<typeof NEW_REQUEST>) => setDraft(current => ({ ...current, ...changes }))
  const isCustody = draft.funding === 'custody'
  const employees = usePeople('employee')

  async function send() {
    const sent = await requestRecords.insertRow({
      campaign_id: campaign.id,
      amount: num(draft.amount),
      description: draft.description.trim() || null,
      spend_date: today,
      funding: draft.funding,
      ...(isCustody && draft.custodian.id && { custodian_id: draft.custodian.id }),
      custodian_name: isCustody ? draft.custodian.name.trim() : null,
      created_by: user,
    })
    if (!sent) return
    showToast(marketingText(lang, 'sent'), 'success')
    setDraft(NEW_REQUEST)
    await onSaved()
  }
  return (
    <QuickAdd
      id="mk-spend"
      label={marketingText(lang, 'request_send')}
      onAdd={send}
      check={() => (num(draft.amount) > 0 ? null : marketingText(lang, 'mkt_settle:bad_amount'))}
    >
      <AmountInput
        required
        data-testid="mk-spend-amount"
        aria-label={marketingText(lang, 'amount')}
        placeholder={marketingText(lang, 'amount')}
        value={draft.amount}
        onText={amount => change({ amount })}
      />
      <input
        data-testid="mk-spend-description"
        aria-label={marketingText(lang, 'description')}
        placeholder={marketingText(lang, 'description')}
        value={draft.description}
        onChange={({ target }) => change({ description: target.value })}
        className={inputCls}
      />
      <select
        data-testid="mkr-funding"
        aria-label={marketingText(lang, 'funding')}
        value={draft.funding}
        onChange={({ target }) => change({ funding: target.value === 'custody' ? 'custody' : 'direct' })}
        className={inputCls}
      >
        <option value="direct">{marketingText(lang, 'direct')}</option>
        <option value="custody">{marketingText(lang, 'custody')}</option>
      </select>
      {isCustody && (
        <PartyNameInput
          required
          pattern=".*\S.*"
          data-testid="mkr-custodian"
          aria-label={marketingText(lang, 'custodian')}
          placeholder={marketingText(lang, 'custodian')}
          people={employees}
          value={draft.custodian.name}
          onParty={(name, id) => change({ custodian: { id, name } })}
        />
      )}
    </QuickAdd>
  )
}
