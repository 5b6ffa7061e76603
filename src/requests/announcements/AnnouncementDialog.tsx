import { Eye, EyeOff, Paperclip, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { Announcement } from '../../foundation/backend/schema'
import { canManageRecord } from '../../foundation/collaboration/canManageRecord'
import { formatHubDate } from '../../foundation/collaboration/hubDates'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { ConfirmButton } from '../../foundation/forms/ConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { dangerBtnCls, dialogBarCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import type { Attachment } from './attachments'
import { DocumentPreview } from './DocumentPreview'

interface AnnouncementDialogProps {
  announcement: Announcement
  onEdit: () => void
  /** Puts it on the wall or takes it off. */
  onToggle: () => Promise<unknown>
  onDelete: () => Promise<unknown>
  onClose: () => void
}

/** An announcement as a whole, with its files. */
export function AnnouncementDialog({ announcement, onEdit, onToggle, onDelete, onClose }: AnnouncementDialogProps) {
  const { t, lang } = useLanguage()
  const me = useSignedIn()
  const [file, setFile] = useState<Attachment | null>(null)
  const [busy, setBusy] = useState(false)
  const { id, kind, title, body, starts_on, ends_on, created_at, active } = announcement
  const attachments = announcement.attachments ?? []

  const run = (action: () => Promise<unknown>) => async () => {
    setBusy(true)
    await action()
    setBusy(false)
  }

  const isShown = active !== false
  const Mark = isShown ? EyeOff : Eye
  const mayEdit = me.grants.includes('shared_services.news.edit')
  const mayPublish = me.grants.includes('shared_services.news.publish')
  const mayDelete = canManageRecord(me, announcement)
  return (
    <Modal open title={<bdi>{title}</bdi>} onClose={onClose}>
      <div data-testid={`ann-preview-${id}`}>
        <p className="flex flex-wrap items-center gap-2 text-slate-600 text-sm">
          <Badge tone="none" text={t(`ann_${kind ?? 'decree'}`)} />
          <span>
            {formatHubDate(starts_on || created_at, lang)}
            {ends_on && ` · ${t('ann_until')} ${ltr(ends_on)}`}
          </span>
        </p>
        {body && (
          <p dir="auto" className="mt-3 whitespace-pre-wrap break-words text-slate-800 leading-7">
            {body}
          </p>
        )}
        {attachments.length > 0 && (
          <>
            <h3 className="mt-5 mb-2 font-medium text-slate-900 text-sm">
              {t('ss_att_title')} ({attachments.length})
            </h3>
            <div className="grid gap-2">
              {attachments.map((attachment, at) => (
                <button
                  key={attachment.path}
                  type="button"
                  data-testid={`att-${id}-${at}`}
                  onClick={() => setFile(attachment)}
                  className="flex cursor-pointer items-center gap-2 rounded-lg border border-slate-200 px-3 py-2 text-start text-slate-800 text-sm hover:border-brand hover:bg-brand-tint"
                >
                  <Paperclip aria-hidden className="size-4 shrink-0 text-slate-500" />
                  <bdi className="min-w-0 break-words">{attachment.name}</bdi>
                </button>
              ))}
            </div>
          </>
        )}
      </div>
      {(mayEdit || mayPublish || mayDelete) && (
        <div className={`${dialogBarCls} flex-wrap`}>
          {mayEdit && (
            <button type="button" data-testid={`ann-edit-${id}`} onClick={onEdit} className={secondaryBtnCls}>
              <Pencil aria-hidden className="size-4" />
              {t('ss_news_edit')}
            </button>
          )}
          {mayPublish && (
            <StepButton testId={`ann-toggle-${id}`} disabled={busy} onStep={run(onToggle)} look={secondaryBtnCls}>
              <Mark aria-hidden className="size-4" />
              {t(isShown ? 'ss_news_unpublish' : 'ss_news_republish')}
            </StepButton>
          )}
          {mayDelete && (
            <ConfirmButton
              testId={`ann-delete-${id}`}
              label={t('delete')}
              icon={Trash2}
              look={secondaryBtnCls}
              sureLook={dangerBtnCls}
              disabled={busy}
              onConfirm={onDelete}
            />
          )}
        </div>
      )}
      {file && <DocumentPreview file={file} onClose={() => setFile(null)} />}
    </Modal>
  )
}
