/*
 * Names files and hands content to the browser as a download, through a temporary link to a blob.
 */
import { todayISO } from '../text/dates'

/**
 * Each run of other characters becomes one underscore, and those at the ends go: "Sales / Q1"
 * gives "Sales_Q1", "///" gives "report".
 */
export const reportFileStem = (name?: string): string =>
  (name ?? '').replace(/[^\w\-\u0600-\u06ff]+/g, '_').replace(/^_+|_+$/g, '') || 'report'

/** "Sales-2026-03-15.csv" */
export const datedFileName = (name: string, extension: string): string =>
  `${reportFileStem(name)}-${todayISO()}.${extension}`

export const XLSX_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

export function downloadFile(content: BlobPart, type: string, fileName: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([content], { type }))
  link.download = fileName
  document.body.append(link)
  link.click()
  link.remove()
  // The browser reads the file after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 2000)
}
