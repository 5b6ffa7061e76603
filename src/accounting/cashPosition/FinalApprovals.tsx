import { MessageCircle } from 'lucide-react'
import { useState } from 'react'
import type { HrRequest } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { RecordLink } from '../../foundation/forms/RecordLink'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { showToast } from '../../foundation/kit/notices/toasts'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { compactBtnCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { whatsAppLink } from '../../foundation/reference/phoneNumbers'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { shownPerson } from '../../foundation/text/names'
import { formatInt, num, SAR } from '../../foundation/text/numbers'
import { cashPositionText } from './texts'

interface FinalApprovalsProps {
  requests: HrRequest[]
  onApprove: (request: HrRequest) => Promise<unknown>
  onReject: (request: HrRequest) => Promise<unknown>
}

/** The requests that wait for the last word; nothing while there are none. */
export function FinalApprovals({ requests, onApprove, onReject }: FinalApprovalsProps) {
  const { t } = useLanguage()
  if (requests.length === 0) return null
  return (
    <DashCard
      title={t('final_approvals')}
      action={<Badge tone="warn" text={formatInt(requests.length)} />}
      testId="final-approvals"
    >
      <ul className="divide-y divide-slate-100">
        {requests.map(request => (
          <WaitingRequest key={request.id} request={request} onApprove={onApprove} onReject={onReject} />
        ))}
      </ul>
    </DashCard>
  )
}

const itemsText = (items: HrRequest['items']): string =>
  (items ?? []).map(({ item_name, description, qty }) => apart(`${item_name || description || ''} ×${qty}`)).join('، ')

function WaitingRequest({
  request,
  onApprove,
  onReject,
}: Omit<FinalApprovalsProps, 'requests'> & { request: HrRequest }) {
  const { t, lang } = useLanguage()
  const [deciding, setDeciding] = useState(false)
  const label = typeLabel(t, request.type)
  const name = shownPerson(request.requested_by_name ?? '', lang)
  const about = [num(request.amount) > 0 && SAR(request.amount), itemsText(request.items), request.details]

  async function decide(decision: (request: HrRequest) => Promise<unknown>, told: 'approved' | 'rejected') {
    setDeciding(true)
    const decided = await decision(request)
    setDeciding(false)
    if (!decided) return
    const what = [label, name && apart(name), num(request.amount) > 0 && SAR(request.amount)].filter(Boolean)
    showToast(`${cashPositionText(lang, told)}: ${what.join(' · ')}`, 'success')
  }

  return (
    <AboutRecord>
      <li data-testid={`final-${request.id}`} className="flex flex-wrap items-center gap-x-4 gap-y-2 py-2.5 text-sm">
        <div className="min-w-0 flex-1 basis-60 leading-6">
          <p className="font-medium text-slate-900">
            <RecordName>
              {label} · <bdi>{name}</bdi>
            </RecordName>
          </p>
          <p className="break-words text-slate-600">{about.filter(Boolean).join(' · ')}</p>
        </div>
        <div className="flex items-center gap-2">
          <RecordLink href={whatsAppLink('', `${label} — ${name}`)} name={t('notify_whatsapp')} icon={MessageCircle} />
          <StepButton
            testId={`final-approve-${request.id}`}
            disabled={deciding}
            onStep={() => decide(onApprove, 'approved')}
            look={`${primaryBtnCls} ${compactBtnCls}`}
          >
            {t('final_approve')}
          </StepButton>
          <StepButton
            testId={`final-reject-${request.id}`}
            disabled={deciding}
            onStep={() => decide(onReject, 'rejected')}
            look={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {t('reject')}
          </StepButton>
        </div>
      </li>
    </AboutRecord>
  )
}
