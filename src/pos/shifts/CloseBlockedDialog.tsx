import { RotateCw } from 'lucide-react'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { dialogBarCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import type { OutboxSummary } from '../offlineOutbox/outbox'
import { reviewText } from '../offlineOutbox/review/texts'
import { shiftText } from './texts'

interface CloseBlockedDialogProps {
  /** What waits on this device of the shift. */
  sum: OutboxSummary
  online: boolean
  syncing: boolean
  onSync: () => void
  /** Opens the sales that the server refused. */
  onReview?: () => void
  onClose: () => void
}

/** A drawer can only be compared with books that hold all of its sales. */
export function CloseBlockedDialog({ sum, online, syncing, onSync, onReview, onClose }: CloseBlockedDialogProps) {
  const { lang } = useLanguage()
  return (
    <Modal open title={shiftText(lang, 'blocked_title')} onClose={onClose}>
      <div data-testid="pos-close-blocked">
        <p className="text-slate-800 leading-7">{fillCounts(shiftText(lang, 'blocked'), { count: sum.count })}</p>
        {sum.attention > 0 && (
          <p className="mt-2 font-bold text-rose-700 leading-7">
            {fillTemplate(shiftText(lang, 'blocked_refused'), { count: sum.attention })}
          </p>
        )}
        <div className={dialogBarCls}>
          <button
            type="button"
            data-testid="pos-close-blocked-sync"
            disabled={!online || syncing}
            onClick={onSync}
            className={primaryBtnCls}
          >
            <RotateCw aria-hidden className={`size-4 ${syncing ? 'animate-spin' : ''}`} />
            {shiftText(lang, online ? 'upload' : 'no_connection')}
          </button>
          {sum.attention > 0 && onReview && (
            <button type="button" data-testid="pos-close-blocked-review" onClick={onReview} className={secondaryBtnCls}>
              {reviewText(lang, 'review')}
            </button>
          )}
          <button type="button" onClick={onClose} className={secondaryBtnCls}>
            {shiftText(lang, 'back')}
          </button>
        </div>
      </div>
    </Modal>
  )
}
