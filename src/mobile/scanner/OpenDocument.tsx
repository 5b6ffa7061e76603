/*
 * Shows one stored scan with its pages, export panel and delete button. Turning a page makes a new
 * document, which onTurned is asked to keep; the pages on screen follow the document prop, while a
 * ref holds the version the next turn builds on. The busy flag and message belong to the parent
 * and pass through to the export panel.
 */
import { useRef } from 'react'
import { useBackGuard } from '../backGuard'
import { DeleteButton } from '../DeleteButton'
import { SECONDARY, ServiceHeader } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { ScanExportPanel } from '../sharing/ScanExportPanel'
import { rotatePageJpeg } from './imageDesk'
import { pagesText } from './pagesText'
import { ScanThumbnails } from './ScanThumbnails'
import { afterTurns } from './scanDesk'
import type { ScanDocument } from './scans'

interface OpenDocumentProps {
  document: ScanDocument
  busy: boolean
  setBusy: (busy: boolean) => void
  message: Status | null
  setMessage: (message: Status | null) => void
  onClose: () => void
  /** Tells whether the phone kept it so. */
  onTurned: (document: ScanDocument) => Promise<boolean>
  onDelete: () => void
}

export function OpenDocument({ document, message, onClose, onTurned, onDelete, ...panel }: OpenDocumentProps) {
  const { name, pages } = document
  // Starts as the document of the first render and moves on only with turns that were kept.
  const latest = useRef(document)
  const turn = (place: number) =>
    afterTurns(async () => {
      // Read when the turn runs, not when it was tapped, so a second quick turn builds on the
      // first instead of undoing it.
      const { pages } = latest.current
      const turned = { ...latest.current, pages: pages.with(place, await rotatePageJpeg(pages[place])) }
      // If the phone did not keep the turn, the ref stays, and the next one starts from the last
      // kept pages.
      if (await onTurned(turned)) latest.current = turned
    })
  // Shared by the header and the back guard, so both ways out clear the message first.
  function close() {
    panel.setMessage(null)
    onClose()
  }
  useBackGuard(() => {
    close()
    return true
  })
  return (
    <div className="space-y-4">
      <ServiceHeader title={name} onBack={close} />
      <ScanThumbnails pages={pages} onRotate={turn} />
      <p className="text-sm text-slate-600">{pagesText(pages)} · محفوظ على هذا الهاتف فقط</p>
      <StatusMessage m={message} />
      <ScanExportPanel document={document} {...panel} />
      <div className="grid">
        <DeleteButton testId="scan-delete" label="حذف المستند" look={`${SECONDARY} grow`} onDelete={onDelete} />
      </div>
    </div>
  )
}
