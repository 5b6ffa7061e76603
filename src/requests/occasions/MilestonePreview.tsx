/*
 * Shows one occasion in large, either as a drawn card or as its uploaded photo, with the person
 * and note below. A template key decides between the two, and the same test is repeated for the
 * link, the photo and the download, so these must stay in step. The card is redrawn from its data
 * in the reader's language, while the photo comes through a link to the stored file.
 */
import type { Milestone } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { downloadFile } from '../../foundation/sheets/download'
import { useLanguage } from '../../foundation/text/language'
import { downloadLink } from '../announcements/DocumentPreview'
import { FileView } from '../files/FileView'
import { useSharedFileLink } from '../files/useSharedFileLink'
import { useCardLink } from './CardPicture'
import { cardFonts } from './cardFonts'
import { occasionTitle } from './cardKinds'
import { renderOccasionCard } from './occasionCard'
import { svgToPng } from './svgToPng'

/** An occasion in large, to be printed or forwarded. */
export function MilestonePreview({ milestone, onClose }: { milestone: Milestone; onClose: () => void }) {
  const { lang } = useLanguage()
  const { id, person_name, note, template_key, template_data, image_path, image_name, image_mime } = milestone
  const title = occasionTitle(milestone, lang)
  // Without a template key the data is null as well, so no card is drawn and the empty kind is
  // never used.
  const card = useCardLink(template_key ?? '', template_key && (template_data ?? {}))
  // Hooks must run in the same order on each render, so this one is called for cards too, but with
  // null in place of a path.
  const photo = useSharedFileLink(template_key ? null : image_path)

  async function download() {
    if (!template_key) {
      // Until the photo has a link, a download does nothing.
      if (photo.link) await downloadLink(photo.link, image_mime ?? 'image/png', image_name || 'celebration.png')
      return
    }
    // The card is drawn again here instead of reusing the link on screen, because this way the
    // fonts are awaited before the PNG is made. If no picture comes back, nothing is downloaded.
    const picture = await svgToPng(renderOccasionCard(template_key, template_data ?? {}, lang, await cardFonts()))
    if (picture) downloadFile(picture, 'image/png', `${title || 'celebration'}.png`)
  }

  return (
    <Modal open wide title={<bdi>{title}</bdi>} onClose={onClose}>
      <div data-testid={`ms-preview-${id}`}>
        {(card || image_path) && (
          <FileView
            testId="ms"
            pictureTestId="ms-large"
            link={card || photo.link}
            failed={photo.failed}
            title={title}
            onDownload={download}
          />
        )}
        {(person_name || note) && (
          <p className="mt-3 whitespace-pre-wrap break-words text-slate-700 text-sm leading-6">
            {person_name && (
              <strong className="font-semibold text-slate-900">
                <bdi>{person_name}</bdi>
              </strong>
            )}
            {person_name && note && ' — '}
            {note && <bdi>{note}</bdi>}
          </p>
        )}
      </div>
    </Modal>
  )
}
