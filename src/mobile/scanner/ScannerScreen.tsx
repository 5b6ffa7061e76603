/*
 * Shows one of four views, checked in this order: an opened document, the editor for a waiting
 * photo, the draft, or the list. The photo queue and draft live in scanDesk; stored documents are
 * read into local state and read again after each write. Picked photos pass one by one through
 * PageEditor into the draft, while pages of the native scanner skip the editor and are stored at
 * once. Saving waits for queued turns, then stores the draft and empties the desk.
 */
import { ScanLine } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import { useStore } from '../../foundation/store'
import { riyadhDate } from '../../foundation/text/dates'
import { datedName, NOT_KEPT } from '../keptId'
import { NothingHere } from '../listPieces'
import { runNativeScanner } from '../native/documentScanner'
import { CARD, ServiceHeader } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import type { ServiceProps } from '../serviceProps'
import { normalizePageJpeg } from './imageDesk'
import { OpenDocument } from './OpenDocument'
import { PageEditor } from './PageEditor'
import { PageSources } from './PageSources'
import { pagesText } from './pagesText'
import { ScanDraft } from './ScanDraft'
import { afterTurns, changeDraft, draftNow, dropDraft, scanDesk } from './scanDesk'
import { deleteScan, getScan, listScans, putScan, type ScanDocument } from './scans'

const NATIVE_ERRORS = {
  installing: { ok: true, text: 'يجري تجهيز الماسح على هاتفك. أعد المحاولة بعد لحظات.' },
  failed: { ok: false, text: 'تعذّر فتح الماسح. تأكد من تحديث خدمات جوجل بلاي ثم أعد المحاولة.' },
}

/** Makes documents of paper. They stay on this phone. */
export function ScannerScreen({ onBack, options }: Pick<ServiceProps, 'onBack' | 'options'>) {
  // Takes just the head of the queue; undefined when no photo waits.
  const [photo] = useStore(scanDesk, state => state.photos)
  const draft = useStore(scanDesk, state => state.draft)
  const [scans, setScans] = useState<ScanDocument[]>([])
  const [opened, setOpened] = useState<ScanDocument | null>(null)
  const [busy, setBusy] = useState(false)
  const [message, setMessage] = useState<Status | null>(null)

  // Its identity never changes, so the effect below runs again only when options.open does.
  const reload = useCallback(() => listScans().then(setScans, () => setMessage({ ok: false, text: NOT_KEPT })), [])
  useEffect(() => {
    reload()
    // An id that isn't found gives null, which leaves the list or draft showing.
    if (options.open) getScan(options.open).then(found => setOpened(found ?? null), reload)
  }, [reload, options.open])

  /** Whether the phone took it. */
  async function keep(document: ScanDocument): Promise<boolean> {
    try {
      await putScan(document)
      return true
    } catch {
      // A failed write becomes a message and false instead of an exception, so callers decide by
      // the result whether the pages may go.
      setMessage({ ok: false, text: NOT_KEPT })
      return false
    } finally {
      reload()
    }
  }

  async function scanNatively() {
    setBusy(true)
    setMessage(null)
    const { pages, error } = await runNativeScanner()
    // With neither an error nor pages nothing changes.
    if (error) setMessage(NATIVE_ERRORS[error])
    else if (pages.length > 0) {
      const clean: Blob[] = []
      // One page at a time, as each call starts a worker of its own. A page that can't be
      // normalized is kept as it came.
      for (const page of pages) clean.push(await normalizePageJpeg(page).catch(() => page))
      // Reads the draft after the waiting, so edits made meanwhile stay. changeDraft marks it as
      // not kept; the next line sets that again by whether the write worked.
      changeDraft({ pages: [...draftNow().pages, ...clean] })
      scanDesk.set({ isKept: await keep(draftNow()) })
    }
    setBusy(false)
  }

  function addPhotos(files: readonly File[]) {
    const photos = files.filter(({ type }) => type.startsWith('image/'))
    if (photos.length === 0) return
    setMessage(null)
    // Creates the draft along with the queue, so if every photo is skipped the empty draft
    // appears, not the list. The desk is also only written to the phone while it has a draft.
    scanDesk.set({ photos: [...scanDesk.get().photos, ...photos], draft: draftNow() })
  }

  const save = () =>
    afterTurns(async () => {
      // Reads the store again because turns may have replaced pages since the button was pressed.
      // A second press finds no draft and does nothing.
      const { draft } = scanDesk.get()
      if (!draft || !(await keep({ ...draft, name: draft.name.trim() || datedName('مستند') }))) return
      // Reached only after a successful write; on a full phone the pages stay.
      dropDraft()
      setMessage({
        ok: true,
        text: 'حُفظ المستند داخل التطبيق: الخدمات ← الماسح الضوئي. لتصديره PDF افتحه واضغط «تصدير PDF».',
      })
    })

  const shared = { busy, message, addPhotos, scanNatively }
  // A note can open one while another is being scanned, which waits.
  if (opened) {
    return (
      <OpenDocument
        document={opened}
        onClose={() => setOpened(null)}
        onTurned={async turned => {
          const isKept = await keep(turned)
          // Updates the view only if the same document is still open, so a turn that ends late
          // can't reopen a closed one.
          if (isKept) setOpened(shown => (shown?.id === turned.id ? turned : shown))
          return isKept
        }}
        onDelete={() =>
          afterTurns(async () => {
            // If deleting fails, the view still closes, and the message appears above the list,
            // where the document remains.
            await deleteScan(opened.id).catch(() => setMessage({ ok: false, text: NOT_KEPT }))
            setOpened(null)
            reload()
          })
        }
        busy={busy}
        setBusy={setBusy}
        message={message}
        setMessage={setMessage}
      />
    )
  }
  if (photo) {
    const next = (page?: Blob) => {
      if (page) changeDraft({ pages: [...draftNow().pages, page] })
      scanDesk.set({ photos: scanDesk.get().photos.slice(1) })
    }
    // The key is the number of photos left, so three photos get the keys 3, 2 and 1. Each then has
    // a fresh editor without the state of the one before.
    return <PageEditor key={scanDesk.get().photos.length} photo={photo} onDone={next} onCancel={() => next()} />
  }
  if (draft) return <ScanDraft draft={draft} onSave={save} {...shared} />
  return (
    <div className="space-y-4">
      <ServiceHeader title="الماسح الضوئي" onBack={onBack} />
      <p className="text-sm leading-6 text-slate-600">
        صوّر المستند فيتحول إلى ملف PDF أو صور نظيفة. تبقى المستندات على هاتفك ولا تُرفع لأي جهة.
      </p>
      <PageSources label="مسح مستند جديد" photoLabel="تصوير مستند" isFirst {...shared} />
      <StatusMessage m={message} />
      {scans.length === 0 && <NothingHere Icon={ScanLine}>لا توجد مستندات ممسوحة بعد.</NothingHere>}
      <ul className="space-y-2">
        {scans.map(scan => (
          <li key={scan.id}>
            <button
              type="button"
              data-testid="scan-item"
              onClick={() => {
                // The message is shared by the views, so an old one would follow into the opened
                // document.
                setMessage(null)
                setOpened(scan)
              }}
              className={`${CARD} block w-full text-start`}
            >
              <strong className="block break-words">{scan.name}</strong>
              <span className="text-sm text-slate-600">
                {pagesText(scan.pages)} · <bdi dir="ltr">{riyadhDate(scan.created)}</bdi>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  )
}
