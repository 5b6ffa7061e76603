import { type PackedRow, packedRows } from './packedRows'

export interface RowsRequest {
  rows: PackedRow[]
  firstRow: number
}

/** Turns rows into a part of the workbook, beside the page. */
self.onmessage = ({ data }: MessageEvent<RowsRequest>) => {
  const part = packedRows(data.rows, data.firstRow)
  self.postMessage(part, { transfer: [part.bytes.buffer] })
}
