import type { InventoryItem } from '../../../foundation/backend/schema'
import { barcodeFormat } from '../../../foundation/barcodes/barcodes'
import { labelDocument } from '../../../foundation/barcodes/labelDocument'
import { type LabelLook, labelTemplate } from '../../../foundation/barcodes/labels'
import { EmptyNote } from '../../../foundation/kit/notices/EmptyNote'
import { useLanguage } from '../../../foundation/text/language'
import { labelPanelText } from './texts'

/** Of a screen at its usual size, with a little to spare. */
const PIXELS_PER_MM = 3.8

interface LabelPreviewProps {
  item?: InventoryItem
  templateId: string
  look: LabelLook
}

/** A label as it will be printed. */
export function LabelPreview({ item, templateId, look }: LabelPreviewProps) {
  const { lang, dir } = useLanguage()
  if (!item || !barcodeFormat(item.barcode)) {
    return (
      <div data-testid="label-preview-empty">
        <EmptyNote text={labelPanelText(lang, 'no_preview')} />
      </div>
    )
  }
  const { w, h } = labelTemplate(templateId)
  return (
    <div className="overflow-x-auto">
      <iframe
        data-testid="label-preview"
        title={labelPanelText(lang, 'preview')}
        sandbox=""
        srcDoc={labelDocument([{ item, qty: 1 }], templateId, look, dir)}
        style={{ width: w * PIXELS_PER_MM + 8, height: h * PIXELS_PER_MM + 8 }}
        className="mx-auto block rounded border border-slate-300 bg-white"
      />
    </div>
  )
}
