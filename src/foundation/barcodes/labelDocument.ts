import { barcodeSvg } from './barcodeSvg'
import { type LabelLine, type LabelLook, labelHtml, labelSheetHtml, labelTemplate } from './labels'

/** All labels of a job, ready to print. A barcode is drawn once, however many labels bear it. */
export function labelDocument(lines: LabelLine[], templateId: string, look: LabelLook, dir: 'rtl' | 'ltr'): string {
  const labels = lines.flatMap(({ item, qty }) => {
    const label = labelHtml(item, barcodeSvg(item.barcode), look)
    return Array<string>(Number(qty)).fill(label)
  })
  return labelSheetHtml(labels, labelTemplate(templateId), dir)
}
