import { type PackedPart, type PackedRow, packedRows } from './packedRows'
import type { RowsRequest } from './rowsWorker'

interface Waiting {
  resolve: (part: PackedPart) => void
  reject: (reason: unknown) => void
}

export interface RowPackers {
  /** How many pieces can be worked on at the same time. */
  count: number
  pack: (rows: PackedRow[], firstRow: number) => Promise<PackedPart>
  stop: () => void
}

function startWorker() {
  const worker = new Worker(new URL('./rowsWorker.ts', import.meta.url), { type: 'module' })
  // It answers in the order in which it was asked.
  const waiting: Waiting[] = []
  worker.onmessage = ({ data }: MessageEvent<PackedPart>) => waiting.shift()?.resolve(data)
  worker.onerror = event => {
    for (const { reject } of waiting.splice(0)) reject(new Error(event.message || 'workbook worker failed'))
  }
  return { worker, waiting }
}

/** A few workers that write rows side by side: compressing is most of the work. */
export function startRowPackers(): RowPackers {
  // Tests run where there are no workers.
  if (typeof Worker === 'undefined') {
    return { count: 1, pack: async (rows, firstRow) => packedRows(rows, firstRow), stop: () => {} }
  }
  const count = Math.min(4, Math.max(1, navigator.hardwareConcurrency - 1))
  const workers: ReturnType<typeof startWorker>[] = []
  let asked = 0
  return {
    count,
    pack(rows, firstRow) {
      const position = asked++ % count
      workers[position] ??= startWorker()
      const { worker, waiting } = workers[position]
      return new Promise((resolve, reject) => {
        waiting.push({ resolve, reject })
        worker.postMessage({ rows, firstRow } satisfies RowsRequest)
      })
    },
    stop() {
      for (const { worker } of workers) worker.terminate()
    },
  }
}
