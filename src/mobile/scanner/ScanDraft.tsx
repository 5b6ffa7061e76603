/*
 * Shows an unfinished document for naming, adding, turning and removing pages, and saving. It
 * holds no copy of the draft: edits go to the scanDesk store, and the changed draft comes back as
 * a prop. The only state of its own is whether the question about unsaved pages is showing. The
 * header's back button and the phone's own both run through leave, so they ask alike.
 */
import { useState } from 'react'
import { useBackGuard } from '../backGuard'
import { CARD, FIELD, PRIMARY, SECONDARY, ServiceHeader } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { PageSources } from './PageSources'
import { pagesText } from './pagesText'
import { ScanThumbnails } from './ScanThumbnails'
import { changeDraft, dropDraft, scanDesk, turnDraftPage } from './scanDesk'
import type { ScanDocument } from './scans'

interface ScanDraftProps {
  draft: ScanDocument
  busy: boolean
  message: Status | null
  onSave: () => void
  addPhotos: (files: readonly File[]) => void
  scanNatively: () => void
}

/** A document that isn't finished. */
export function ScanDraft({ draft, busy, message, onSave, ...sources }: ScanDraftProps) {
  const [isAsking, setIsAsking] = useState(false)
  const { name, pages } = draft

  // Drops the draft at once when nothing can be lost: it has no pages, or the store says it is
  // kept. changeDraft clears isKept, so merely renaming a kept draft brings the question up again.
  function leave() {
    if (pages.length === 0 || scanDesk.get().isKept) dropDraft()
    else setIsAsking(true)
  }
  useBackGuard(() => {
    leave()
    // Reports the press as handled even when leave has only opened the question.
    return true
  })

  return (
    <div className="space-y-4">
      <ServiceHeader title="مستند جديد" onBack={leave} />
      {isAsking && (
        <section role="alert" data-testid="scan-unsaved" className={`${CARD} grid gap-3`}>
          <p>لم تُحفظ هذه الصفحات بعد. إن خرجت الآن فستضيع.</p>
          <div className="grid grid-cols-2 gap-2">
            <button type="button" onClick={() => setIsAsking(false)} className={SECONDARY}>
              متابعة
            </button>
            <button type="button" data-testid="scan-drop" onClick={dropDraft} className={`${SECONDARY} text-rose-700`}>
              تجاهل الصفحات
            </button>
          </div>
        </section>
      )}
      <label className="grid gap-1 text-sm font-medium">
        اسم المستند
        <input
          data-testid="scan-name"
          value={name}
          onChange={event => changeDraft({ name: event.target.value })}
          className={FIELD}
        />
      </label>
      <ScanThumbnails
        pages={pages}
        onRemove={place => changeDraft({ pages: pages.filter((_, at) => at !== place) })}
        onRotate={turnDraftPage}
      />
      <p className="text-sm text-slate-600">{pagesText(pages)}</p>
      <StatusMessage m={message} />
      <button
        type="button"
        data-testid="scan-save"
        disabled={busy || pages.length === 0}
        onClick={onSave}
        className={`${PRIMARY} w-full`}
      >
        حفظ
      </button>
      <PageSources label="إضافة صفحات" photoLabel="إضافة صفحة" busy={busy} {...sources} />
    </div>
  )
}
