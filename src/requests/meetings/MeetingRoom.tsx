/*
 * Runs a meeting inside the page, as a frame in a wide modal, with a link below it that opens the
 * same address in a tab of its own.
 */
import { ExternalLink } from 'lucide-react'
import type { Meeting } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'

/** A meeting held within the page; closing it leaves the meeting. */
export function MeetingRoom({ meeting, onClose }: { meeting: Meeting; onClose: () => void }) {
  const { t } = useLanguage()
  // One trimmed value feeds the frame and the tab link, so both lead to the same address.
  const link = meeting.link?.trim()
  // A framed page of another origin gets no camera, microphone or screen capture unless the allow
  // list grants it. The referrer policy keeps the address of this page from the service.
  return (
    <Modal open wide title={<bdi>{meeting.title}</bdi>} onClose={onClose}>
      <div data-testid="meeting-room">
        <iframe
          title={meeting.title}
          src={link}
          allow="camera; microphone; display-capture; fullscreen; autoplay"
          referrerPolicy="no-referrer"
          className="h-[60vh] w-full rounded-lg border border-slate-200 bg-slate-900"
        />
        <div className="mt-4 flex flex-wrap items-center gap-3">
          <a href={link} target="_blank" rel="noopener noreferrer" className={secondaryBtnCls}>
            <ExternalLink aria-hidden className="size-4" />
            {t('mt_open_tab')}
          </a>
          <p className="min-w-0 grow basis-60 text-slate-600 text-sm">{t('mt_inapp_note')}</p>
        </div>
      </div>
    </Modal>
  )
}
