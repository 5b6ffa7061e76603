import { Download, ExternalLink, LoaderCircle, type LucideIcon, Printer, ZoomIn, ZoomOut } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { compactBtnCls, iconBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { printImage } from './printImage'

interface FileViewProps {
  /** Begins the test ids. */
  testId: string
  /** The picture's own, where it isn't the usual one. */
  pictureTestId?: string
  /** Where the file can be read; null until that is known. */
  link: string | null
  failed?: boolean
  /** Heads the printed page. */
  title: string
  /** What is shown of a file that is no picture. */
  document?: ReactNode
  /** Whether it can be opened in a tab of its own. */
  opens?: boolean
  /** By default a picture is printed from here; null when it can't be. */
  onPrint?: (() => void) | null
  onDownload: () => void
}

/** A picture or a document in a dialog, with what one can do with it. */
export function FileView(props: FileViewProps) {
  const { testId, pictureTestId = `${testId}-image`, link, failed, title, document, opens, onPrint, onDownload } = props
  const { t } = useLanguage()
  const [zoom, setZoom] = useState(100)
  const print = onPrint === undefined ? () => link && printImage(link, title) : onPrint

  const tool = (key: string, text: string, Icon: LucideIcon, run: (() => void) | null) => (
    <button
      type="button"
      data-testid={`${testId}-${key}`}
      disabled={!link || !run}
      onClick={() => run?.()}
      className={`${secondaryBtnCls} ${compactBtnCls}`}
    >
      <Icon aria-hidden className="size-3.5" />
      {text}
    </button>
  )
  const zoomBy = (key: string, text: string, Icon: LucideIcon, step: number) => (
    <button
      type="button"
      data-testid={`${testId}-${key}`}
      title={text}
      aria-label={text}
      onClick={() => setZoom(Math.min(400, Math.max(50, zoom + step)))}
      className={iconBtnCls}
    >
      <Icon aria-hidden className="size-4" />
    </button>
  )

  return (
    <>
      <div className="mb-3 flex flex-wrap items-center gap-2">
        {!document && (
          <span className="me-auto flex items-center gap-1 text-slate-600 text-sm">
            {zoomBy('zoom-out', t('ss_zoom_out'), ZoomOut, -25)}
            <span data-testid={`${testId}-zoom`} className="min-w-12 text-center">
              {zoom}%
            </span>
            {zoomBy('zoom-in', t('ss_zoom_in'), ZoomIn, 25)}
          </span>
        )}
        {opens && tool('open', t('ss_view'), ExternalLink, () => link && window.open(link, '_blank', 'noopener'))}
        {tool('print', t('ss_print'), Printer, print)}
        {tool('download', t('ss_download'), Download, onDownload)}
      </div>
      {failed ? (
        <Notice tone="risk" role="alert" testId={`${testId}-error`}>
          {t('ss_doc_error')}
        </Notice>
      ) : !link ? (
        <p data-testid={`${testId}-loading`} className="flex items-center gap-2 py-12 text-slate-600 text-sm">
          <LoaderCircle aria-hidden className="size-4 animate-spin" />
          {t('ss_loading')}
        </p>
      ) : (
        (document ?? (
          <ScrollArea className="max-h-[68vh] rounded-lg bg-slate-100">
            <img
              data-testid={pictureTestId}
              src={link}
              alt={title}
              style={{ width: `${zoom}%` }}
              className="mx-auto block max-w-none"
            />
          </ScrollArea>
        ))
      )}
    </>
  )
}
