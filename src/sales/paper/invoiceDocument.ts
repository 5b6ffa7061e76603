import { applyPrintLayout, isThermalLayout } from '../../foundation/tax/printLayouts'
import { invoiceA4Html } from './invoiceA4'
import type { InvoicePrintModel } from './invoicePrintModel'
import { thermalReceiptHtml } from './thermalReceipt'

/** A saved invoice as the customer gets it: a receipt on rolls, else a tax invoice in the layout's look. */
export function invoiceDocHtml(layout: string, model: InvoicePrintModel): string {
  if (isThermalLayout(layout)) return thermalReceiptHtml({ ...model, width: layout === 'thermal58' ? '58mm' : '80mm' })
  return applyPrintLayout(invoiceA4Html(model), layout)
}
