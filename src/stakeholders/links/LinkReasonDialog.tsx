/*
 * Asks for a reason and passes it, with the link's id, to the server function that belongs to the
 * step. One form serves three steps, which differ only in their title and in the function called.
 */
import { supabase } from '../../foundation/backend/client'
import type { HoldingLink } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { useLanguage } from '../../foundation/text/language'
import { callLinkRpc } from './callLinkRpc'
import { linkText } from './texts'

/**
 * Each value is built into a text key and a function name: 'suspend' gives why_suspend and
 * stk_link_suspend. A new step needs both.
 */
export type ReasonStep = 'reject' | 'suspend' | 'revoke'

interface LinkReasonDialogProps {
  link: HoldingLink
  step: ReasonStep
  onClose: () => void
}

/** Ends or suspends a link, and says why. */
export function LinkReasonDialog({ link, step, onClose }: LinkReasonDialogProps) {
  const { lang } = useLanguage()
  return (
    <Modal open title={linkText(lang, `why_${step}`)} onClose={onClose}>
      <DecisionForm
        id="stk-link-reason"
        shortest={3}
        reasonLabel={linkText(lang, 'reason')}
        decisions={[{ key: 'confirm', label: linkText(lang, 'confirm'), danger: true }]}
        onDecide={p_reason => callLinkRpc(supabase.rpc(`stk_link_${step}`, { p_link: link.id, p_reason }), 'done')}
      />
    </Modal>
  )
}
