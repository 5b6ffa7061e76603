import { Undo2 } from 'lucide-react'
import { useState } from 'react'
import type { HrRequest } from '../foundation/backend/schema'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { iconBtnCls } from '../foundation/kit/theme'
import { DecisionForm } from '../foundation/records/DecisionForm'
import { typeLabel } from '../foundation/reference/requestTypes'
import { useLanguage } from '../foundation/text/language'
import { apart } from '../foundation/text/ltr'
import { useWorkspace } from '../foundation/workspace'
import { takeBackRequest } from './internalRequests'
import { requestsText } from './texts'

/** What comes of it, by the types that can be taken back. */
const RESULTS: { [type in HrRequest['type']]?: Parameters<typeof requestsText>[1] } = {
  advance: 'take_back_advance',
  leave: 'take_back_leave',
  material_request: 'take_back_material',
}

/** Lets an administrator reject what was approved by mistake, but for his own. */
export function TakeBackButton({ request }: { request: HrRequest }) {
  const { t, lang } = useLanguage()
  const { isAdmin, acting, actorName } = useWorkspace()
  const [asking, setAsking] = useState(false)
  const { id, type, status, employee_id, employee_name } = request

  const approved = status === 'approved' || status === 'approved_and_active'
  const result = RESULTS[type]
  if (!isAdmin || !approved || !result || (acting && employee_id === acting.id)) return null
  const label = requestsText(lang, 'take_back')
  const what = [typeLabel(t, type), apart(employee_name ?? '')].join(' · ')
  return (
    <>
      <button
        type="button"
        data-testid={`request-take-back-${id}`}
        title={label}
        aria-label={label}
        onClick={() => setAsking(true)}
        className={iconBtnCls}
      >
        <Undo2 aria-hidden className="size-4.5 rtl:-scale-x-100" />
      </button>
      <Modal open={asking} title={`${label}: ${what}`} onClose={() => setAsking(false)}>
        <DecisionForm
          id="take-back"
          decisions={[{ key: 'sure', label, danger: true }]}
          recordName={what}
          onDecide={reason => takeBackRequest(request, actorName, reason)}
        >
          <p className="mb-4 text-slate-700 text-sm leading-6">{requestsText(lang, result)}</p>
        </DecisionForm>
      </Modal>
    </>
  )
}
