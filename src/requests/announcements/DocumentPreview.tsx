/*
 * Previews one attachment in a wide modal and offers it for download. The stored path is turned
 * into a link, and the kind found from type and name decides what is shown: a PDF is embedded, a
 * document gets a panel with its name and size, and for other kinds `FileView` gets no content
 * from here. Opening and downloading both wait for the link.
 */
import { HubArt } from '../../foundation/collaboration/cards'
import { sharedFileKind } from '../../foundation/files/sharedFiles'
import { failureReason } from '../../foundation/forms/saveMessages'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { downloadFile } from '../../foundation/sheets/download'
import { useLanguage } from '../../foundation/text/language'
import { FileView } from '../files/FileView'
import { useSharedFileLink } from '../files/useSharedFileLink'
import type { Attachment } from './attachments'

export function formatFileSize(bytes: number): string {
  // Units are binary: 1,572,864 bytes give 1.5 MB. Below one megabyte the size is rounded to whole
  // kilobytes but never under 1, so 300 bytes, or even an empty file, show as 1 KB.
  const MEGABYTE = 1024 * 1024
  return bytes >= MEGABYTE ? `${(bytes / MEGABYTE).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / 1024))} KB`
}

/** Saves a file under its own name, wherever it is stored. */
export async function downloadLink(link: string, type: string, name: string): Promise<void> {
  // The content is fetched and saved from memory because browsers ignore a link's `download` name
  // when the file comes from another origin.
  try {
    const answer = await fetch(link)
    // `fetch` rejects only when no answer arrives. An HTTP error has to be thrown here, or its
    // error page would be saved under the file's name.
    if (!answer.ok) throw new Error(answer.statusText)
    downloadFile(await answer.blob(), type, name)
  } catch (error) {
    // Failures end in this message and go no further, so callers needn't catch anything, but they
    // can't tell a failure from a success either.
    showToast(failureReason(error))
  }
}

/** An attachment, as far as a browser can show it. */
export function DocumentPreview({ file, onClose }: { file: Attachment; onClose: () => void }) {
  const { t } = useLanguage()
  const { link, failed } = useSharedFileLink(file.path)
  const kind = sharedFileKind(file.mime, file.name)
  // Does nothing until the link is there. It serves as the print action for a PDF, which opens in
  // a tab of its own, and `noopener` keeps that tab from reaching back to this window.
  const open = () => link && window.open(link, '_blank', 'noopener')

  return (
    <Modal open wide title={<bdi>{file.name}</bdi>} onClose={onClose}>
      <div data-testid="doc-preview" data-kind={kind}>
        <FileView
          testId="doc"
          link={link}
          failed={failed}
          title={file.name}
          opens
          onPrint={kind === 'image' ? undefined : kind === 'pdf' ? open : null}
          onDownload={() => link && downloadLink(link, file.mime, file.name)}
          document={
            kind === 'pdf' ? (
              <object
                data-testid="doc-pdf"
                data={link ?? ''}
                type="application/pdf"
                aria-label={file.name}
                className="h-[68vh] w-full rounded-lg bg-slate-100"
              >
                <p className="p-6 text-slate-600 text-sm">{t('ss_pdf_fallback')}</p>
              </object>
            ) : kind === 'doc' ? (
              <div data-testid="doc-word" className="grid justify-items-center gap-1 py-8 text-center text-sm">
                <HubArt name="documents/document" className="mb-2 size-20" />
                <p className="font-medium text-slate-900">
                  <bdi>{file.name}</bdi>
                </p>
                <p dir="ltr" className="text-slate-600">
                  {formatFileSize(file.size)}
                </p>
                <p className="max-w-prose text-slate-600">{t('ss_word_note')}</p>
              </div>
            ) : undefined
          }
        />
      </div>
    </Modal>
  )
}
